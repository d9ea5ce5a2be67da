import { beforeEach, describe, expect, test, vi } from 'vitest';
import { PACKED_STATE } from '../../../../analysis/reach/car-state';
import type { CarStates } from '../../../../analysis/reach/car-states';
import { ConeClient, type ConeWorker } from './cone-client';
import type { ConeReply, ConeRequest } from './cone-work';

/** Seconds between two updates of a car. */
const STEP = 1 / 32;

/** Each state holds nothing but the number of its update. */
function car(times: number[]): CarStates {
  const states = new Float32Array(times.length * PACKED_STATE);
  for (const update of times.keys()) states[update * PACKED_STATE] = update;
  return { t: Float32Array.from(times), states, carrying: new Uint8Array(times.length) };
}

const moving = car(Array.from({ length: 200 }, (_, update) => update * STEP));
const cars = [moving, moving];
/** It stands still from the third second to the fifth. */
const standing = car(Array.from({ length: 200 }, (_, update) => update * STEP + (update < 96 ? 0 : 2)));
let asked: ConeRequest[];
let worker: ConeWorker;
let client: ConeClient;

beforeEach(() => {
  asked = [];
  worker = {
    onmessage: null,
    onerror: null,
    postMessage: (request: ConeRequest) => asked.push(request),
    terminate: () => {},
  };
  client = new ConeClient(() => worker);
});

function look(t: number, rate: number, players = [0], seen = cars) {
  const wish = { t, rate, players };
  client.prepare(wish, () => seen);
  return players.map(player => client.coneOf(player, wish, seen[player])?.cone.t);
}

/** What was asked since the last time: the updates by their number, and cancelled requests by their id. */
function news() {
  return asked.splice(0).map(request => ('cancel' in request ? request.cancel : request.state[0]));
}

function answer(id: number, ms = 50): void {
  const reply: ConeReply = { id, ms, floor: new Float32Array(), shells: [] };
  worker.onmessage?.call(worker as Worker, { data: reply } as MessageEvent);
}

describe('the cones', () => {
  test('of a match that stands still are asked for once, and given up when it moves on', () => {
    expect(look(1.01, 0)).toEqual([undefined]);
    look(1.01, 0);
    expect(news()).toEqual([32]);
    look(2, 0);
    expect(news()).toEqual([[1], 64]);
    answer(1);
    answer(2);
    expect(look(2, 0)).toEqual([2]);
    expect(look(1.01, 0)).toEqual([undefined]);
    expect(news()).toEqual([32]);
  });

  test('of a match that plays are asked for as long before as they take', () => {
    look(1, 0);
    answer(1, 125);
    news();
    // Two cars at double speed: the match is half a second on when both are there.
    look(1, 2, [0, 1]);
    expect(news()).toEqual([48, 49, 48, 49]);
    look(1 + STEP, 2, [0, 1]);
    expect(news()).toEqual([]);
    answer(2);
    expect(look(1.5, 2, [0])).toEqual([1.5]);
    // The other car's are given up, and the next one comes after the three that were on their way.
    expect(news()).toEqual([[4, 5], 80]);
  });

  test('of a car that stands still are asked for once, and hold until it moves on', () => {
    const last = 95 * STEP;
    for (let picture = 0; picture < 5; picture++) look(4 + picture / 60, 1, [0], [standing]);
    expect(news()).toEqual([95, 96]);
    answer(1);
    expect(look(4.9, 1, [0], [standing])).toEqual([last]);
    // The next one is late.
    expect(look(5.25, 1, [0], [standing])).toEqual([last]);
    expect(look(5.26, 1, [0], [standing])).toEqual([undefined]);
  });

  test('turn into the next one on the way, and of a car that stands still only when it moves on', () => {
    const partAt = (t: number) => client.coneOf(0, { t, rate: 1, players: [0] }, standing)?.part;
    look(95 * STEP, 1, [0], [standing]);
    answer(1);
    expect(partAt(4)).toBe(0);
    answer(2);
    const movesOn = 96 * STEP + 2;
    expect([4, movesOn - 0.06, movesOn].map(partAt)).toEqual([0, expect.closeTo(0.5), 0]);
  });

  test('of one car stay while others send many', () => {
    const together = [standing, moving];
    look(4, 0, [0], together);
    answer(1);
    for (let id = 2; id < 60; id++) {
      look(4 + id * STEP * 0.5, 0, [0, 1], together);
      answer(id);
    }
    expect(look(4.9, 0, [0], together)).toEqual([95 * STEP]);
  });

  test('are given up for good when the worker fails or cannot start', () => {
    const preventDefault = vi.fn();
    worker.onerror?.call(worker as Worker, { preventDefault } as unknown as ErrorEvent);
    expect(client.hasFailed).toBe(true);
    const refused = new ConeClient(() => {
      throw new Error('no workers here');
    });
    expect(refused.hasFailed).toBe(true);
  });
});
