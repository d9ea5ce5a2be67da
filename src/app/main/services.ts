// The running services of the app. They stop in a fixed order, each before those it still reports to.
import { errorText } from './redact-line';

const STOP_ORDER = [
  'versionCheck',
  'gameMonitor',
  'replayAlertSources',
  'replayAlert',
  'overlay',
  'presence',
  'customMaps',
  'recorder',
  'uploader',
  'analysis',
] as const;

export type Services = Partial<Record<(typeof STOP_ORDER)[number], { stop(): unknown }>>;

/** One service that fails to stop keeps no other from it. */
export function stopServices(running: Services, logError: (message: string) => void): void {
  for (const name of STOP_ORDER) {
    try {
      running[name]?.stop();
    } catch (error) {
      logError(`Couldn't stop ${name}: ${errorText(error)}`);
    }
  }
}
