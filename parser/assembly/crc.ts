// The checksum of the two sections of a replay file: tells a damaged file from a format that is new.

const POLYNOMIAL: u32 = 0x04c11db7;
const START: u32 = 0x10340dfe;

export function checksum(address: usize, bytes: i32): u32 {
  const table = new StaticArray<u32>(256);
  for (let byte = 0; byte < 256; byte++) {
    let value = (<u32>byte) << 24;
    for (let bit = 0; bit < 8; bit++) value = (value << 1) ^ (value >> 31 ? POLYNOMIAL : 0);
    table[byte] = value;
  }
  let sum = START;
  for (let i = 0; i < bytes; i++) sum = (sum << 8) ^ table[(sum >> 24) ^ load<u8>(address + <usize>i)];
  return ~sum;
}
