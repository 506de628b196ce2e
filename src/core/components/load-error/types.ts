/** Wants to know when a page has read everything again: whoever pulls it down, or taps "Try again". */
export interface CoreRefresher {
  complete(): unknown;
}
