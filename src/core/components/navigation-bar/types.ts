/** One entry of a sequence that a navigation bar leads through. */
export interface CoreNavigationBarItem<T = unknown> {
  /** The page's own object, handed back when the user goes to this entry. */
  item: T;
  title?: string;
  current: boolean;
  enabled: boolean;
}
