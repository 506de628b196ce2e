import { expect, it } from 'vitest';
import { type CanLeave, CanLeaveGuard } from './can-leave';

it.each<[string, Partial<CanLeave> | null, boolean]>([
  ['no page', null, true],
  ['a page that never asks', {}, true],
  ['a page with nothing to lose', { canLeave: async () => true }, true],
  ['a page that the user wants to stay on', { canLeave: async () => false }, false],
  ['a page whose question was dismissed', { canLeave: () => Promise.reject(new Error()) }, false],
])('asks %s', async (_, page, answer) => {
  expect(await new CanLeaveGuard().canDeactivate(page)).toBe(answer);
});
