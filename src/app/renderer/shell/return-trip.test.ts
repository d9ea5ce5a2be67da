import { beforeEach, expect, test } from 'vitest';
import { ReturnNav, type ReturnPoint } from './return-trip';

let nav: ReturnNav;
let page: string;
let events: string[];

function show(tab: string): void {
  page = tab;
  events.push(`shows ${tab}`);
  nav.shown(tab);
}

beforeEach(() => {
  page = 'mechanics';
  events = [];
  nav = new ReturnNav({
    here: () => ({ tab: page, scrollTop: 120 }),
    show: ({ tab }) => show(tab),
    settle: ({ tab, scrollTop }) => void events.push(`settles ${tab} at ${scrollTop}`),
    changed: () => {},
  });
});

test('closing a moment leads back to the page that opened it, which puts itself back', () => {
  const restored: ReturnPoint[] = [];
  nav.onReturn('mechanics', point => {
    events.push('restores');
    restored.push(point);
  });
  nav.leaveFor('moment', 'm1', 'P1', 'Watch: Aerial');
  show('matches');
  expect(nav.momentClosed('m2')).toBe(false);
  expect(nav.momentClosed('m1')).toBe(true);
  expect(events).toEqual(['shows matches', 'restores', 'shows mechanics']);
  expect(restored).toEqual([{ tab: 'mechanics', scrollTop: 120, anchor: 'P1', control: 'Watch: Aerial' }]);
  expect(nav.back()).toBe(false);
});

test('the replay page puts itself away before another is shown, and a page that does not put itself back is put back', () => {
  nav.onLeavingReplayPage(() => events.push('tidies'));
  nav.leaveFor('match', 'm1');
  show('matches');
  expect(nav.momentClosed('m1')).toBe(false);
  nav.back();
  expect(events).toEqual(['shows matches', 'tidies', 'shows mechanics', 'settles mechanics at 120']);
});

test('what is opened on the replay page itself keeps the way back, and leaving it ends the trip', () => {
  nav.leaveFor('match', 'm1');
  show('matches');
  nav.leaveFor('moment', 'm2');
  expect(nav.pending?.tab).toBe('mechanics');
  show('trends');
  expect(nav.pending).toBeUndefined();
});
