declare global {
  interface Window {
    /** The app's callback for addresses that would take its place. */
    onOverrideUrlLoading?: (url: string) => void;
    /** Not all browsers have it. */
    navigation?: EventTarget;
  }
}

interface NavigateEvent extends Event {
  readonly destination: { readonly url: string };
  /** Null when nothing is to be saved. */
  readonly downloadRequest: string | null;
  /** Null when nothing is sent. */
  readonly formData: FormData | null;
}

/** What browsers take for a link; in formulas, some do with any element. */
const LINK = ':is(a, area, math, math *)[*|href]:not([download])';

/**
 * Hands the address of a link that leads out of the app to the app. Links in texts are its own business already; those that somebody has
 * put into a formula, or that other code shows, would replace it by a page that may look just like it.
 */
export function handOverLinks(): void {
  if (!window.navigation) return window.addEventListener('click', handOverClicked);
  window.navigation.addEventListener('navigate', (event) => {
    const { destination: { url }, downloadRequest, formData } = event as NavigateEvent;
    if (downloadRequest === null && !formData) handOver(event, url);
  });
}

/** For browsers that don't tell where they are about to go. */
function handOverClicked(event: MouseEvent): void {
  const link = event.composedPath().find((target) => target instanceof Element && target.matches(LINK)) as Element | undefined;
  const address = link?.getAttribute('href') ?? link?.getAttribute('xlink:href');
  const staysHere = /^(?:_self|_top|_parent)?$/i.test(link?.getAttribute('target') ?? '');
  if (address && staysHere && URL.canParse(address, document.baseURI)) handOver(event, new URL(address, document.baseURI).href);
}

function handOver(event: Event, url: string): void {
  const { origin, protocol } = new URL(url);
  if (event.defaultPrevented || !window.onOverrideUrlLoading || !/^https?:$/.test(protocol) || origin === location.origin) return;
  event.preventDefault();
  window.onOverrideUrlLoading(url);
}
