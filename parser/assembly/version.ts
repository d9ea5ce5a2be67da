// Which version of the game saved the replay, and what the parts of the file look like because of it.

let engine: i32 = 0;
let licensee: i32 = 0;
let net: i32 = 0;

export function setVersion(engineVersion: i32, licenseeVersion: i32, netVersion: i32): void {
  engine = engineVersion;
  licensee = licenseeVersion;
  net = netVersion;
}

export function netVersion(): i32 {
  return net;
}

export function versionAtLeast(engineVersion: i32, licenseeVersion: i32, netVersion: i32 = 0): bool {
  if (engine !== engineVersion) return engine > engineVersion;
  if (licensee !== licenseeVersion) return licensee > licenseeVersion;
  return net >= netVersion;
}

/** A recording that never ran: its body is empty and its header older than all others. */
export function neverRan(): bool {
  return engine === 0 && licensee === 0;
}
