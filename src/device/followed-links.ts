declare global {
  interface Window {
    /** Function of the app that handles addresses which would replace the app. */
    onOverrideUrlLoading?: (url: string) => void;
    /** Reports when the page is about to go to another address. Not all browsers have it. */
    navigation?: EventTarget;
  }
}

interface NavigateEvent extends Event {
  readonly destination: { readonly url: string };
  /** Name of the file if the link saves one, otherwise null. */
  readonly downloadRequest: string | null;
  /** Data of a form that is being sent, otherwise null. */
  readonly formData: FormData | null;
}

/** Elements that browsers treat as links. In formulas, some browsers do so with all elements. */
const LINK = ':is(a, area, math, math *)[*|href]:not([download])';

/**
 * Makes links to other pages open through the app, instead of replacing the app. The app handles links in texts by
 * itself. This is for the others, such as links in formulas: the new page could look like the app and ask for a
 * password.
 */
export function handOverLinks(): void {
  if (!window.navigation) return window.addEventListener('click', handOverClicked);
  window.navigation.addEventListener('navigate', (event) => {
    const {
      destination: { url },
      downloadRequest,
      formData,
    } = event as NavigateEvent;
    if (downloadRequest === null && !formData) handOver(event, url);
  });
}

/** For browsers that don't report where the page is about to go. */
function handOverClicked(event: MouseEvent): void {
  const link = event.composedPath().find((target) => target instanceof Element && target.matches(LINK)) as
    Element | undefined;
  const address = link?.getAttribute('href') ?? link?.getAttribute('xlink:href');
  const staysHere = /^(?:_self|_top|_parent)?$/i.test(link?.getAttribute('target') ?? '');
  if (address && staysHere && URL.canParse(address, document.baseURI))
    handOver(event, new URL(address, document.baseURI).href);
}

function handOver(event: Event, url: string): void {
  const { origin, protocol } = new URL(url);
  if (
    event.defaultPrevented ||
    !window.onOverrideUrlLoading ||
    !/^https?:$/.test(protocol) ||
    origin === location.origin
  )
    return;
  event.preventDefault();
  window.onOverrideUrlLoading(url);
}
