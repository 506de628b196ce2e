import type { CoreWSFile } from '@/core/services/file-helper';

/** A plugin of a site that supports the app. */
export interface CoreSitePluginsPlugin {
  /** Full name on the site, such as "mod_certificate" or "block_news". */
  component: string;
  /** Begins the names of its handlers and of its texts. */
  addon: string;
  version: string;
  /** JSON text. */
  handlers?: string;
  /** JSON text. */
  lang?: string;
  /** `handlers` once it was read: by the names that the plugin gives them. Null when it can't be read. */
  parsedHandlers?: Record<string, CoreSitePluginsHandlerData> | null;
  /** `lang` once it was read: texts by language and id. Null when it can't be read. */
  parsedLang?: Record<string, Record<string, string>> | null;
}

/** A switch, as plugins write it: true, 1, "1" or "true", and their opposites. */
export type CoreSitePluginsFlag = boolean | number | string;

/** What a plugin adds to one part of the app. Which members count depends on `delegate`. */
export interface CoreSitePluginsHandlerData {
  /** The part of the app, by the name of its delegate. */
  delegate?: string;
  /** Method of the plugin that is called when the user logs in. */
  init?: string;
  /** Method of the plugin that answers the content. */
  method?: string;
  displaydata?: {
    /** Id of one of the plugin's texts. */
    title?: string;
    icon?: string;
    class?: string;
    /** "title" for a block that is only a title, which opens its page. */
    type?: string;
  };
  styles?: {
    /** Of a style sheet; may be relative to the site. */
    url?: string;
    version?: number;
  };
  /** Stands for the plugin's `component` where the name of what it handles is read from it. */
  kestrocomponent?: string;
  priority?: number;
  /** Whether its pages can be pulled down. They can when absent. */
  ptrenabled?: CoreSitePluginsFlag;

  // Activities
  /**
   * What has to be on the device offline: web services with the names of their parameters, or methods of the plugin.
   */
  offlinefunctions?: Record<string, string[]>;
  downloadbutton?: boolean;
  hascustomcmlistitem?: boolean;
  /** Method that answers what the course page shows instead of the name. */
  coursepagemethod?: string;
  manualcompletionalwaysshown?: boolean;
  supportedfeatures?: Record<string, unknown>;
  nolinkhandlers?: boolean;
  isresource?: CoreSitePluginsFlag;
  /** Regular expression for the names of updates that make a download old. */
  updatesnames?: string;
  displayopeninbrowser?: CoreSitePluginsFlag;
  displaydescription?: CoreSitePluginsFlag;
  displayrefresh?: CoreSitePluginsFlag;
  displayprefetch?: CoreSitePluginsFlag;
  displaysize?: CoreSitePluginsFlag;
  displaygrades?: CoreSitePluginsFlag;

  // Profiles
  /** "communication", or else it opens a page. */
  type?: string;
  /** Also for the tabs of courses. */
  restricttoenrolledcourses?: boolean;
  restricttocurrentuser?: boolean;

  // Enrolment
  enrolmentAction?: string;
  infoIcons?: { label: string; icon: string; className?: string }[];

  // What the main method has answered, for handlers that call it when the user logs in.
  methodTemplates?: CoreSitePluginsContent['templates'];
  methodJSResult?: CoreSitePluginsScriptResult;
  methodOtherdata?: Record<string, unknown>;
}

/** The value of a script's last expression: mostly an object with functions that stand for those of the app. */
export type CoreSitePluginsScriptResult = Record<string, unknown>;

/** Whom something is for. */
export interface CoreSitePluginsRestrict {
  users?: number[];
  courses?: number[];
}

/** What a method of a plugin answers. */
export interface CoreSitePluginsContent {
  /** The first one is shown. */
  templates: { id: string; html: string }[];
  javascript?: string;
  /** JSON in it is decoded. */
  otherdata: Record<string, unknown>;
  /** What it needs offline. */
  files?: CoreWSFile[];
  restrict?: CoreSitePluginsRestrict;
  /** Whether the handler must not be there. */
  disabled?: boolean;
  jsResult?: CoreSitePluginsScriptResult;
}

/** The answer of "tool_mobile_get_content". */
export interface CoreSitePluginsWSContent extends Omit<CoreSitePluginsContent, 'otherdata' | 'jsResult'> {
  otherdata?: { name: string; value: string }[];
}

/** A handler that is at work. */
export interface CoreSitePluginsLoadedHandler {
  plugin: CoreSitePluginsPlugin;
  /** Its name within the plugin. */
  handlerName: string;
  handlerSchema: CoreSitePluginsHandlerData;
  initResult: CoreSitePluginsContent | null;
}

/** Arguments of a method. */
export type CoreSitePluginsArgs = Record<string, unknown>;

/** Which members of the other data to use: those with these names, or with any other value all. */
export type CoreSitePluginsUseOtherData = string[] | unknown;
