import type { Locator, Page } from '@playwright/test';

/** In milliseconds. */
const PATIENCE = 5000;

/**
 * Has Playwright scroll first, and tap once the page has come to rest. It does both in one moment, in which titles still
 * shrink and rows move up. No finger is that fast.
 */
export function tapLikeFingers(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('body')) as Locator & { isLikeFingers?: boolean };
  if (locators.isLikeFingers) return;
  locators.isLikeFingers = true;
  const { tap } = locators;
  locators.tap = async function (this: Locator, options) {
    // fails if the page changes meanwhile, and then the tap looks again, or says what is missing
    await this.scrollIntoViewIfNeeded({ timeout: PATIENCE }).catch(() => undefined);
    await tap.call(this, options);
  };
}
