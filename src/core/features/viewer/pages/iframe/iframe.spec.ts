/*
 * Checks which parameters the web page viewer accepts, and that new parameters replace the old
 * ones. The page is built without its template, so only its fields are compared.
 */
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, type Params } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { expect, it } from 'vitest';
import { CoreViewerIframePage } from './iframe';

/** Opens the page, and then changes its parameters. */
function open(...all: Params[]): CoreViewerIframePage {
  // A `BehaviorSubject` hands its current value to a new subscriber, so the first parameters can
  // arrive within `ngOnInit`.
  const queryParams = new BehaviorSubject(all[0]);
  TestBed.configureTestingModule({ providers: [{ provide: ActivatedRoute, useValue: { queryParams } }] });
  // The page calls `inject` in a field initializer, which fails outside an injection context.
  const page = TestBed.runInInjectionContext(() => new CoreViewerIframePage());
  page.ngOnInit();
  all.slice(1).forEach((params) => queryParams.next(params));
  return page;
}

const LIBRARY = { title: 'Library', url: 'https://library.example' };

// The text 'false' doesn't turn it off; only 'no' and the boolean do.
it.each<[unknown, boolean]>([
  ['no', false],
  [false, false],
  ['false', true],
  [undefined, true],
])('logs in by itself when told %s: %s', (autoLogin, expected) => {
  expect(open({ ...LIBRARY, autoLogin })).toMatchObject({ ...LIBRARY, autoLogin: expected, host: 'library.example' });
});

it.each(['javascript:alert(1)', 'data:text/html,x', 'java\nscript:alert(1)'])('does not show %s', (url) => {
  // Starting from a valid page shows that its title, address and host are cleared, not left over.
  expect(open(LIBRARY, { url })).toMatchObject({ title: undefined, url: undefined, host: undefined });
});

it('shows the next web page that it is opened for', () => {
  expect(open(LIBRARY, { title: 'Museum', url: 'https://museum.example' })).toMatchObject({
    title: 'Museum',
    host: 'museum.example',
  });
});
