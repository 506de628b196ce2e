/*
 * Checks that registered routes are gathered by kind in the order they were provided, and that a
 * condition is put on each of them.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { conditionalRoutes, CoreRoutesRegistry } from './routes';

it('collects what features add to a place, and lets routes depend on a condition', () => {
  const registry = new CoreRoutesRegistry('TEST_ROUTES');
  TestBed.configureTestingModule({
    providers: [
      registry.add([{ path: 'a' }]),
      registry.add({ siblings: [{ path: 'b' }] }),
      registry.add({ children: [{ path: 'c' }] }),
    ],
  });
  const { children, siblings } = TestBed.runInInjectionContext(() => registry.resolve());
  // The plain list counts as children, so it is joined with the third registration.
  expect([children, siblings]).toEqual([[{ path: 'a' }, { path: 'c' }], [{ path: 'b' }]]);

  const condition = (): boolean => false;
  // Functions are equal only if identical, so this expects the very same condition.
  expect(conditionalRoutes(children, condition)).toEqual([
    { path: 'a', canMatch: [condition] },
    { path: 'c', canMatch: [condition] },
  ]);
});
