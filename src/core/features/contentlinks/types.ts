/** An action that is possible for a link. */
export interface CoreLinkHandlerAction {
  /** Key of the action's name; "core.view" by default. */
  message?: string;
  icon?: string;
  /** Ids of the accounts with which it is possible. By default, all that the handler has got. */
  sites?: string[];
  /** Runs the action with one of these accounts. */
  action(siteId: string): unknown;
}

/** The parameters of a link by name. `urlHash` is the part after "#". */
export type CoreContentLinksParams = Record<string, string>;

/** Further data from the place where the link was found, such as a notification. */
export type CoreContentLinksData = Record<string, unknown>;

/**
 * Knows for some addresses of a site which page of the app shows the same. Handlers get the addresses relative to the
 * site, beginning with "/".
 */
export interface CoreContentLinksHandler {
  /** Unique among all handlers. */
  name: string;
  /** The actions of handlers with a higher priority come first. */
  priority?: number;
  /** Name of a feature. On sites that have switched it off, the handler isn't used. */
  featureName?: string;
  /** Whether `isEnabled` is called for each account on the same site, as the answer depends on the user. */
  checkAllUsers?: boolean;

  /** Whether the handler knows this address. */
  handles(url: string): boolean;
  /** The address of the site to which a full address belongs. Answers nothing when the handler doesn't know it. */
  getSiteUrl(url: string): string | undefined;
  /** Whether the handler can be used with an account. Without this method, it always can. */
  isEnabled?(
    siteId: string,
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): boolean | Promise<boolean>;
  /**
   * @param siteIds The accounts for which the handler is enabled.
   * @param courseId Id of the course in which the link was found.
   */
  getActions(
    siteIds: string[],
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
    data?: CoreContentLinksData,
  ): CoreLinkHandlerAction[] | Promise<CoreLinkHandlerAction[]>;
}
