import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteInfo, CoreSitePublicConfig } from '@/core/classes/site/types';
import type { CoreScreenOrientation } from '@/core/services/screen';

/** Data of an event that concerns one site. */
export interface CoreEventSiteData {
  siteId: string;
}

/** What listeners of an event receive. For events that are not declared, the caller names the type. */
export type CoreEventData<Event extends string, Data = unknown> = Event extends keyof CoreEventsData
  ? CoreEventsData[Event]
  : Data;

/** The data for triggering an event. `siteId` can be left out, as `trigger` adds it. */
export type CoreEventTriggerData<Event extends string> = WithOptionalSite<CoreEventData<Event>>;
type WithOptionalSite<Data> = Data extends { siteId: string } ? Omit<Data, 'siteId'> & { siteId?: string } : Data;

/** A subscription. */
export interface CoreEventObserver {
  off(): void;
}

interface Listener {
  callback: (data: unknown) => void;
  siteId?: string;
}

/**
 * Tells parts of the app about events. The events of the core are named below. A feature declares its own ones next to
 * their names:
 *
 * ```ts
 * declare module '@/core/singletons/events' {
 *   interface CoreEventsData {
 *     [ADDON_NOTES_ADDED]: CoreEventSiteData & { noteId: number };
 *   }
 * }
 * ```
 */
export class CoreEventsProvider {
  static readonly LOGIN = 'login';
  static readonly LOGOUT = 'logout';
  static readonly SITE_ADDED = 'site_added';
  static readonly SITE_UPDATED = 'site_updated';
  static readonly SITE_DELETED = 'site_deleted';
  static readonly SESSION_EXPIRED = 'session_expired';
  static readonly PASSWORD_CHANGE_FORCED = 'password_change_forced';
  static readonly USER_NOT_FULLY_SETUP = 'user_not_fully_setup';
  static readonly SITE_POLICY_NOT_AGREED = 'site_policy_not_agreed';
  static readonly SITE_POLICY_AGREED = 'site_policy_agreed';
  static readonly USER_DELETED = 'user_deleted';
  static readonly USER_SUSPENDED = 'user_suspended';
  static readonly USER_NO_LOGIN = 'user_no_login';
  static readonly WS_CACHE_INVALIDATED = 'ws_cache_invalidated';
  static readonly SITE_STORAGE_DELETED = 'site_storage_deleted';
  static readonly LOGIN_SITE_CHECKED = 'login_site_checked';
  static readonly LOGIN_SITE_UNCHECKED = 'login_site_unchecked';
  static readonly COMPLETE_REQUIRED_PROFILE_DATA_FINISHED = 'complete_required_profile_data_finished';
  static readonly APP_LAUNCHED_URL = 'app_launched_url';
  static readonly IAB_LOAD_START = 'inappbrowser_load_start';
  static readonly IAB_LOAD_STOP = 'inappbrowser_load_stop';
  static readonly IAB_MESSAGE = 'inappbrowser_message';
  static readonly IAB_EXIT = 'inappbrowser_exit';
  static readonly KEYBOARD_CHANGE = 'keyboard_change';
  static readonly ORIENTATION_CHANGE = 'orientation_change';
  static readonly LANGUAGE_CHANGED = 'language_changed';
  static readonly NOTIFICATION_SOUND_CHANGED = 'notification_sound_changed';
  static readonly SEND_ON_ENTER_CHANGED = 'send_on_enter_changed';
  static readonly FORM_ACTION = 'form_action';
  static readonly CORE_LOADING_CHANGED = 'core_loading_changed';
  static readonly FULL_SCREEN_CHANGED = 'full_screen_changed';
  static readonly COMPLETION_MODULE_VIEWED = 'completion_module_viewed';
  static readonly MANUAL_COMPLETION_CHANGED = 'manual_completion_changed';
  static readonly COURSE_MODULE_VIEWED = 'course_module_viewed';
  static readonly COURSE_STATUS_CHANGED = 'course_status_changed';
  static readonly PACKAGE_STATUS_CHANGED = 'package_status_changed';
  static readonly SECTION_STATUS_CHANGED = 'section_status_changed';
  static readonly COMPONENT_FILE_ACTION = 'component_file_action';
  static readonly SELECT_COURSE_TAB = 'select_course_tab';
  static readonly ACTIVITY_DATA_SENT = 'activity_data_sent';
  static readonly CHANGE_ARRIVED = 'change_arrived';
  static readonly FILE_SHARED = 'file_shared';
  static readonly DEVICE_REGISTERED_IN_KESTRO = 'device_registered_in_kestro';
  static readonly SITE_PLUGINS_LOADED = 'site_plugins_loaded';
  static readonly SITE_PLUGINS_COURSE_RESTRICT_UPDATED = 'site_plugins_course_restrict_updated';
  static readonly MAIN_HOME_LOADED = 'main_home_loaded';

  private static listeners = new Map<string, Set<Listener>>();

  /**
   * Subscribes to an event.
   *
   * @param siteId When given, only events of that site are received.
   */
  static on<Event extends string, Data = unknown>(
    eventName: Event,
    callback: (data: CoreEventData<Event, Data>) => void,
    siteId?: string,
  ): CoreEventObserver {
    const listener: Listener = { callback: callback as Listener['callback'], siteId };
    const listeners = this.listeners.get(eventName) ?? new Set();
    this.listeners.set(eventName, listeners.add(listener));
    return { off: () => void listeners.delete(listener) };
  }

  /** Subscribes to the next occurrence of an event. */
  static once<Event extends string, Data = unknown>(
    eventName: Event,
    callback: (data: CoreEventData<Event, Data>) => void,
    siteId?: string,
  ): CoreEventObserver {
    // the listener may trigger the same event again before the subscription has ended
    let called = false;
    const observer = this.on<Event, Data>(
      eventName,
      (data) => {
        observer.off();
        if (called) return;
        called = true;
        callback(data);
      },
      siteId,
    );
    return observer;
  }

  /** Subscribes to several events at once. */
  static onMultiple<Event extends string, Data = unknown>(
    eventNames: readonly Event[],
    callback: (data: CoreEventData<Event, Data>) => void,
    siteId?: string,
  ): CoreEventObserver {
    const observers = eventNames.map((name) => this.on<Event, Data>(name, callback, siteId));
    return { off: () => observers.forEach((observer) => observer.off()) };
  }

  /**
   * Calls everybody who listens to the event at this moment.
   *
   * @param data Delivered unchanged, except that `siteId` is added if a site is given.
   */
  static trigger<Event extends string>(eventName: Event, data?: CoreEventTriggerData<Event>, siteId?: string): void {
    const isObject = typeof (data ?? {}) === 'object';
    const delivered: unknown = siteId && isObject ? Object.assign(data ?? {}, { siteId }) : data;
    const eventSite = siteId ?? (delivered as { siteId?: string } | undefined)?.siteId;

    for (const listener of [...(this.listeners.get(eventName) ?? [])]) {
      if (listener.siteId && listener.siteId !== eventSite) continue;
      try {
        listener.callback(delivered);
      } catch (error) {
        // an error in one listener must not keep the others from being called
        reportError(error);
      }
    }
  }

  /** Waits for the next time that an event is triggered, and answers its data. */
  static waitUntil<Event extends string, Data = unknown>(eventName: Event): Promise<CoreEventData<Event, Data>> {
    return new Promise((resolve) => this.once<Event, Data>(eventName, resolve));
  }

  /** Removes all listeners, so that a test doesn't leave any to the next one. */
  static reset(): void {
    this.listeners.clear();
  }
}

export const CoreEvents = CoreEventsProvider;

/** Which page to open when the user has logged in to a site again. */
export interface CoreEventRedirectData {
  redirectPath?: string;
  redirectOptions?: object;
  urlToOpen?: string;
}

interface UserEventData extends CoreEventSiteData {
  /** Parameters of the request that the site has refused. */
  params: Record<string, unknown>;
}

/** The data of each event. Features add theirs. */
export interface CoreEventsData {
  [CoreEvents.LOGIN]: CoreEventSiteData;
  [CoreEvents.LOGOUT]: CoreEventSiteData;
  [CoreEvents.SITE_ADDED]: CoreEventSiteData & CoreSiteInfo;
  [CoreEvents.SITE_UPDATED]: CoreEventSiteData & CoreSiteInfo;
  [CoreEvents.SITE_DELETED]: CoreEventSiteData & CoreSite;
  [CoreEvents.SESSION_EXPIRED]: CoreEventSiteData & CoreEventRedirectData;
  [CoreEvents.PASSWORD_CHANGE_FORCED]: CoreEventSiteData;
  [CoreEvents.USER_NOT_FULLY_SETUP]: CoreEventSiteData;
  [CoreEvents.SITE_POLICY_NOT_AGREED]: CoreEventSiteData;
  [CoreEvents.SITE_POLICY_AGREED]: CoreEventSiteData;
  [CoreEvents.USER_DELETED]: UserEventData;
  [CoreEvents.USER_SUSPENDED]: UserEventData;
  [CoreEvents.USER_NO_LOGIN]: UserEventData;
  [CoreEvents.WS_CACHE_INVALIDATED]: CoreEventSiteData;
  [CoreEvents.SITE_STORAGE_DELETED]: CoreEventSiteData;
  [CoreEvents.LOGIN_SITE_CHECKED]: { config: CoreSitePublicConfig };
  [CoreEvents.LOGIN_SITE_UNCHECKED]: { config?: CoreSitePublicConfig; loginSuccessful: boolean; siteId?: string };
  [CoreEvents.COMPLETE_REQUIRED_PROFILE_DATA_FINISHED]: CoreEventSiteData & { path: string };
  [CoreEvents.APP_LAUNCHED_URL]: { url: string };
  [CoreEvents.IAB_LOAD_START]: { url: string };
  [CoreEvents.IAB_LOAD_STOP]: { url: string };
  [CoreEvents.IAB_MESSAGE]: Record<string, unknown>;
  [CoreEvents.IAB_EXIT]: object | undefined;
  /** The keyboard's height in pixels, 0 when it closes. */
  [CoreEvents.KEYBOARD_CHANGE]: number;
  [CoreEvents.ORIENTATION_CHANGE]: { orientation: CoreScreenOrientation };
  /** The code of the new language. */
  [CoreEvents.LANGUAGE_CHANGED]: string;
  [CoreEvents.NOTIFICATION_SOUND_CHANGED]: CoreEventSiteData & { enabled: boolean };
  [CoreEvents.SEND_ON_ENTER_CHANGED]: CoreEventSiteData & { sendOnEnter: boolean };
  [CoreEvents.FORM_ACTION]: { form?: HTMLElement; action: 'submit' | 'cancel'; online?: boolean; siteId?: string };
  [CoreEvents.CORE_LOADING_CHANGED]: { loaded: boolean; uniqueId: string };
  [CoreEvents.FULL_SCREEN_CHANGED]: { enabled: boolean };
  [CoreEvents.COMPLETION_MODULE_VIEWED]: { courseId: number; cmId?: number };
  [CoreEvents.COURSE_MODULE_VIEWED]: CoreEventSiteData & {
    courseId: number;
    cmId: number;
    timeaccess: number;
    sectionId?: number;
  };
  [CoreEvents.COURSE_STATUS_CHANGED]: CoreEventSiteData & { courseId: number; status: string };
  [CoreEvents.PACKAGE_STATUS_CHANGED]: CoreEventSiteData & {
    component: string;
    componentId?: string | number;
    status: string;
  };
  [CoreEvents.SECTION_STATUS_CHANGED]: CoreEventSiteData & { sectionId: number; courseId: number };
  [CoreEvents.SELECT_COURSE_TAB]: {
    name?: string;
    sectionId?: number;
    sectionNumber?: number;
    [param: string]: unknown;
  };
  [CoreEvents.ACTIVITY_DATA_SENT]: { module: string };
  /** The site has taken a change. The method is the function that was called. */
  [CoreEvents.CHANGE_ARRIVED]: CoreEventSiteData & { method: string };
  [CoreEvents.FILE_SHARED]: CoreEventSiteData & { name: string };
  [CoreEvents.DEVICE_REGISTERED_IN_KESTRO]: CoreEventSiteData;
  [CoreEvents.SITE_PLUGINS_LOADED]: CoreEventSiteData;
  [CoreEvents.SITE_PLUGINS_COURSE_RESTRICT_UPDATED]: undefined;
  [CoreEvents.MAIN_HOME_LOADED]: undefined;
}
