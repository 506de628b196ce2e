import { Zone } from '@/core/singletons';

/** What people need at the bottom of the screen: fields for messages, buttons of activities, floating ones, and tabs. */
const FOOTERS = 'ion-footer, [collapsible-footer], ion-fab, .placement-bottom ion-tab-bar:not(.bar-hidden)';

/** How often to look for other footers, in milliseconds. Pages only show theirs when they have loaded. */
const INTERVAL = 250;

const topOf = (element: Element): number => element.getBoundingClientRect().top;

/** The highest of the bars and buttons at the bottom of the screen, if there are any. */
export function findFooter(): HTMLElement | undefined {
  return Array.from(document.querySelectorAll<HTMLElement>(FOOTERS))
    .filter((footer) => !!footer.offsetHeight)
    .sort((one, other) => topOf(one) - topOf(other))
    .at(0);
}

/**
 * Keeps a toast at its distance from the footers when the user opens another page or turns the device. Otherwise, it
 * would cover what is there, or float in the middle of the screen.
 */
export function stayAboveFooters(toast: HTMLIonToastElement): void {
  const box = toast.shadowRoot!.querySelector('.toast-wrapper')!;
  const getDistance = (): number => {
    const footer = findFooter();
    return (footer ? topOf(footer) : innerHeight) - box.getBoundingClientRect().bottom;
  };
  const distance = getDistance();
  let shift = 0;
  const follow = (): void => {
    shift += getDistance() - distance;
    toast.style.translate = `0 ${shift}px`;
  };
  const timer = Zone.runOutsideAngular(() => setInterval(follow, INTERVAL));
  void toast.onWillDismiss().then(() => clearInterval(timer));
}
