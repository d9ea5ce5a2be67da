// Writes numbers as decimal digits, two at a time: a match has half a million of them.

import { moveTextEnd, textEnd, write } from './json';

const MINUS = 0x2d;
const POINT = 0x2e;
const ZERO = 0x30;
const EXPONENT = 0x65;

export function writeInteger(value: i32): void {
  moveTextEnd(putWhole(putSign(textEnd(), value < 0), abs(value)));
}

export function writeUnsigned(value: u64): void {
  moveTextEnd(putLong(textEnd(), value));
}

export function writeSigned(value: i64): void {
  moveTextEnd(putLong(putSign(textEnd(), value < 0), abs(value)));
}

/** Writes `value` / 100: 1230 is 12.3. */
export function writeHundredths(value: i32): void {
  const size: u32 = abs(value);
  const rest = size % 100;
  const to = putWhole(putSign(textEnd(), value < 0), size / 100);
  if (rest > 0) {
    store<u8>(to, POINT);
    store<u16>(to, digitPair(rest), 1);
  }
  moveTextEnd(rest === 0 ? to : rest % 10 === 0 ? to + 2 : to + 3);
}

/** Writes a number with as many of six decimals as it needs; JSON has no word for one that is not finite. */
export function writeNumber(value: f64): void {
  if (!Number.isFinite(value)) {
    write('null');
    return;
  }
  let exponent = 0;
  for (; abs(value) > 1e12; value /= 10) exponent++;
  const size = <u64>nearest(abs(value) * 1e6);
  let to = putLong(putSign(textEnd(), value < 0 && size > 0), size / 1_000_000);
  const rest = <u32>(size % 1_000_000);
  if (rest > 0) {
    store<u8>(to, POINT);
    store<u16>(to, digitPair(rest / 10_000), 1);
    to = putFour(to + 3, rest % 10_000);
    while (load<u8>(to - 1) === ZERO) to--;
  }
  if (exponent > 0) {
    store<u8>(to, EXPONENT);
    to = putWhole(to + 1, exponent);
  }
  moveTextEnd(to);
}

// Each of these writes digits at an address and answers the one behind them.

function putSign(to: usize, isNegative: bool): usize {
  store<u8>(to, MINUS);
  return to + usize(isNegative);
}

function putWhole(to: usize, value: u32): usize {
  if (value < 10) {
    store<u8>(to, ZERO + value);
    return to + 1;
  }
  if (value < 100) {
    store<u16>(to, digitPair(value));
    return to + 2;
  }
  if (value < 1000) {
    store<u8>(to, ZERO + value / 100);
    store<u16>(to, digitPair(value % 100), 1);
    return to + 3;
  }
  return putFour(value < 10_000 ? to : putWhole(to, value / 10_000), value % 10_000);
}

function putLong(to: usize, value: u64): usize {
  if (value <= u32.MAX_VALUE) return putWhole(to, <u32>value);
  return putFour(putLong(to, value / 10_000), <u32>(value % 10_000));
}

function putFour(to: usize, value: u32): usize {
  store<u16>(to, digitPair(value / 100));
  store<u16>(to, digitPair(value % 100), 2);
  return to + 4;
}

/** Both digits of a number below 100, as they lie in the memory. */
function digitPair(value: u32): u16 {
  const tens = (value * 103) >> 10;
  return <u16>(0x3030 + tens + ((value - 10 * tens) << 8));
}
