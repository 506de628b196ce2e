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

/**
 * Hands the address of a link that leads out of the app to the app. Links in texts are its own business already; those that somebody has
 * put into a formula, or that other code shows, would replace it by a page that may look just like it.
 */
export function handOverLinks(): void {
  window.navigation?.addEventListener('navigate', (event) => {
    const { destination: { url }, downloadRequest, formData } = event as NavigateEvent;
    const { origin, protocol } = new URL(url);
    if (event.defaultPrevented || !window.onOverrideUrlLoading || !/^https?:$/.test(protocol) || origin === location.origin || downloadRequest !== null || formData) return;
    event.preventDefault();
    window.onOverrideUrlLoading(url);
  });
}
