/*
 * Checks how instances are found by element and class, and that waiting for a class calls ready
 * only on its own instances.
 */
import { expect, test, vi } from 'vitest';
import { CoreDirectivesRegistry } from './directives-registry';

class First {
  ready = vi.fn(async () => undefined);
}
/**
 * Has the same shape as First, so only instanceof can tell them apart.
 */
class Second {
  ready = vi.fn(async () => undefined);
}

test('finds what lives on an element', () => {
  const element = document.createElement('div');
  const first = new First();
  const second = new Second();
  CoreDirectivesRegistry.register(element, first);
  CoreDirectivesRegistry.register(element, second);

  // Without a class, the one registered first is found.
  expect(CoreDirectivesRegistry.resolve(element)).toBe(first);
  expect(CoreDirectivesRegistry.resolve(element, Second)).toBe(second);
  expect(CoreDirectivesRegistry.resolveAll(element)).toEqual([first, second]);
  expect(CoreDirectivesRegistry.resolve(null)).toBeNull();
  expect(() => CoreDirectivesRegistry.require(document.createElement('div'))).toThrow(
    "Couldn't resolve directive instance",
  );
});

test('waits for all of a kind inside an element', async () => {
  const root = document.createElement('div');
  const instances = [new First(), new First(), new Second()];
  for (const instance of instances)
    CoreDirectivesRegistry.register(root.appendChild(document.createElement('p')), instance);
  await CoreDirectivesRegistry.waitDirectivesReady(root, 'p', First);
  // The third paragraph matches the selector too, but holds only a Second, whose ready must stay
  // uncalled.
  expect(instances.map(({ ready }) => ready.mock.calls.length)).toEqual([1, 1, 0]);
});
