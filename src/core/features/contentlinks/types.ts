/** One thing that can be done with a link. */
export interface CoreLinkHandlerAction {
  /** Key of the text that names it: "core.view" when there is none. */
  message?: string;
  icon?: string;
  /** Ids of the accounts that it can be done with: all that the handler got when there is none. */
  sites?: string[];
  /** Does it, with one of these accounts. */
  action(siteId: string): unknown;
}

/** The parameters of a link's address by name, and its fragment as `urlHash`. */
export type CoreContentLinksParams = Record<string, string>;

/** Further data of who came across the link, such as those of a notification. */
export type CoreContentLinksData = Record<string, unknown>;

/**
 * Knows which page of the app shows what some addresses of a site show. Handlers get these addresses relative to the site, with a "/" in
 * front.
 */
export interface CoreContentLinksHandler {
  /** Unique. */
  name: string;
  /** Actions of higher ones come first. */
  priority?: number;
  /** A site that has switched this feature off does not get the actions. */
  featureName?: string;
  /** Whether each account of a site has to be asked, as what is enabled depends on the person. */
  checkAllUsers?: boolean;

  /** Whether an address concerns the handler. */
  handles(url: string): boolean;
  /** The address of the site that a full address belongs to; nothing when the handler doesn't know it. */
  getSiteUrl(url: string): string | undefined;
  /** Whether the handler works with an account. Always, when there is no such function. */
  isEnabled?(siteId: string, url: string, params: CoreContentLinksParams, courseId?: number): boolean | Promise<boolean>;
  /**
   * @param siteIds The accounts for which the handler is enabled.
   * @param courseId The course that the link was found in.
   */
  getActions(
    siteIds: string[], url: string, params: CoreContentLinksParams, courseId?: number, data?: CoreContentLinksData,
  ): CoreLinkHandlerAction[] | Promise<CoreLinkHandlerAction[]>;
}
