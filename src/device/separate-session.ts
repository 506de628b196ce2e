let wasUsed = false;

/** Whether the browser can open a page in a frame without the cookies of earlier visits. */
export function canSeparateSession(): boolean {
  return 'credentialless' in HTMLIFrameElement.prototype;
}

/**
 * Decides with which cookies the next page of a frame opens: with those of earlier visits, or with separate ones. All
 * separate pages share theirs, which are gone once the app's page is left or loaded again.
 */
export function separateSession(frame: HTMLIFrameElement, isSeparate: boolean): void {
  frame.toggleAttribute('credentialless', isSeparate);
  wasUsed ||= isSeparate;
}

/** Whether the app must be loaded again before somebody else uses it, so that he doesn't find this session. */
export function hasSeparateSession(): boolean {
  return wasUsed;
}
