import { Zone } from '@/core/singletons';

/** What people need at the bottom of the screen: fields for messages, buttons of activities, floating ones, and tabs. */
const FOOTERS = 'ion-footer, [collapsible-footer], ion-fab, .placement-bottom ion-tab-bar:not(.bar-hidden)';

/** How often to look for other footers, in milliseconds. Pages only show theirs when they have loaded. */
const INTERVAL = 250;

const topOf = (element: Element): number => element.getBoundingClientRect().top;

/** The highest of the bars and buttons at the bottom of the screen, if there are any. */
function findFooter(): HTMLElement | undefined {
  return Array.from(document.querySelectorAll<HTMLElement>(FOOTERS))
    .filter((footer) => !!footer.offsetHeight)
    .sort((one, other) => topOf(one) - topOf(other))
    .at(0);
}

/**
 * Shows a toast above the footers, and keeps it at its distance from them when the user opens another page or turns the
 * device. Otherwise, it would cover what is there, or float in the middle of the screen.
 */
export async function presentAboveFooters(toast: HTMLIonToastElement): Promise<void> {
  // only looked for now, as pages often load again meanwhile: above a hidden footer, the toast would leave the screen
  const footer = findFooter();
  const edge = footer ? topOf(footer) : innerHeight;
  toast.positionAnchor = footer;
  // asked for before, as a toast that is closed while it appears leaves as soon as it is there
  const leaving = toast.onWillDismiss();
  await toast.present();

  const box = toast.shadowRoot!.querySelector('.toast-wrapper')!;
  const getBottom = (): number => box.getBoundingClientRect().bottom;
  const distance = edge - getBottom();
  let shift = 0;
  const follow = (): void => {
    const current = findFooter();
    shift += (current ? topOf(current) : innerHeight) - getBottom() - distance;
    toast.style.translate = `0 ${shift}px`;
  };
  const timer = Zone.runOutsideAngular(() => setInterval(follow, INTERVAL));
  void leaving.then(() => clearInterval(timer));
}
