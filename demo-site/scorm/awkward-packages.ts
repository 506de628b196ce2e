import type { ScormPackage } from './packages';
import { page, SHARED } from './pages';

/** Packages with the peculiarities that common tools produce. */

const documentWith = (body: string, script: string): string => `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>Rivets</title><link rel="stylesheet" href="shared/style.css">${body}<script>${script}</script></html>`;

/** A package that only sets a score. It never saves and never ends its session, so the app has to do both. */
export const COUNTER_PACKAGE: ScormPackage = {
  organizations: [
    {
      identifier: 'counter',
      title: 'Rivets',
      items: [{ identifier: 'rivets', title: 'Count the rivets', launch: 'index.html' }],
    },
  ],
  files: {
    ...SHARED,
    'index.html': documentWith(
      '<h1>Count the rivets</h1><p>Your score is 0</p><button>One more</button>',
      `let around = window, points = 0;
while (!around.API) around = around.parent;
around.API.LMSInitialize('');
document.querySelector('button').onclick = () => {
  around.API.LMSSetValue('cmi.core.score.raw', String(points += 25));
  document.querySelector('p').textContent = 'Your score is ' + points;
};`,
    ),
  },
};

/** A package whose first page only opens another one in a new window. Its only part has no title. */
export const WINDOW_PACKAGE: ScormPackage = {
  organizations: [
    { identifier: 'window', title: '', items: [{ identifier: 'view', title: '', launch: 'index.html' }] },
  ],
  files: {
    ...SHARED,
    'index.html': documentWith(
      '<p>The view opens in a window of its own.</p>',
      "onload = () => window.open('view.html', 'view', 'width=800');",
    ),
    'view.html': page(
      'The view',
      '<p>Water, and a bridge over it.</p><button>I have seen it</button>',
      `const button = document.querySelector('button');
button.onclick = () => { set('cmi.core.lesson_status', 'completed'); finish(''); button.disabled = true; };`,
    ),
  },
};
