/** Owner of the stored style sheets. */
export const SITE_PLUGINS_COMPONENT = 'CoreSitePlugins';

/** Asks for what an activity shows on the course page to be read again. */
export const UPDATE_COURSE_CONTENT = 'siteplugins_update_course_content';

/** What a script answers when its handler must not be there. It knows it as `HANDLER_DISABLED`. */
export const HANDLER_DISABLED = 'core_site_plugins_helper_handler_disabled';

/** First part of the path of all pages of plugins. */
export const SITE_PLUGINS_PAGE = 'siteplugins';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [UPDATE_COURSE_CONTENT]: {
      /** Id of the course module. */
      cmId: number;
      /** Whether the site was asked already. */
      alreadyFetched?: boolean;
    };
  }
}
