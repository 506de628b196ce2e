/** An entry of the list that a navigation bar leads through. */
export interface CoreNavigationBarItem<T = unknown> {
  /** The object of the page for this entry. It is emitted when the user goes there. */
  item: T;
  title?: string;
  current: boolean;
  enabled: boolean;
}
