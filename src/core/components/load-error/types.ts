/**
 * Waits until a page has read all its data again. That is the refresher after pulling the page down, or the button "Try
 * again".
 */
export interface CoreRefresher {
  complete(): unknown;
}
