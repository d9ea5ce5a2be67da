// This app's own "Start with Windows".
import { isLinux } from '../../shared/platform';

/** A program that starts when the player logs in. Its name is the id of the app. */
export interface LoginItem {
  path: string;
  args: string[];
  name: string;
}

export interface LoginItemStore {
  get(item: LoginItem): boolean;
  set(item: LoginItem & { openAtLogin: boolean }): void;
}

export interface OwnLoginItemDeps {
  items: LoginItemStore;
  /** How this copy of the app is started. */
  item: () => LoginItem;
  /** Why Windows couldn't start a program at login, as the end of a sentence. */
  problem?: (path: string) => string | undefined;
  /** Is told why it wasn't switched on. */
  refused?: (message: string) => void;
  platform?: NodeJS.Platform;
}

export function ownLoginItem({ items, item, problem, refused, platform }: OwnLoginItemDeps) {
  return {
    get: () => !isLinux(platform) && items.get(item()),
    set(on: boolean): void {
      if (isLinux(platform)) return;
      const own = item();
      const reason = on ? problem?.(own.path) : undefined;
      if (reason) refused?.(`Start with Windows wasn't switched on: ${reason}`);
      else items.set({ ...own, openAtLogin: on });
    },
  };
}

/** Stands in for Windows' own list in a test launch. */
export function memoryLoginItems(): LoginItemStore {
  const paths = new Set<string>();
  return {
    get: ({ path }) => paths.has(path.toLowerCase()),
    set({ path, openAtLogin }) {
      if (openAtLogin) paths.add(path.toLowerCase());
      else paths.delete(path.toLowerCase());
    },
  };
}
