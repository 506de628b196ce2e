import type { FormRecord } from '@/protocol';
import type { CallContext } from '../function';
import type { DemoSite } from '../site';
import { addModuleFiles } from './course-files';
import { ESCAPE_ROOMS, ESCAPE_ROOM_STYLES } from './siteplugins/escape-rooms';
import { LIGHTHOUSE_COURSE } from './siteplugins/lighthouse';
import { PARTS } from './siteplugins/parts';

/** The answer of a plugin's method. Values of `otherdata` that are not texts are sent as JSON. */
export interface SitePluginAnswer {
  /** The first template is the one that is shown. */
  templates?: Record<string, string>;
  javascript?: string;
  otherdata?: Record<string, unknown>;
  files?: object[];
  restrict?: { courses?: number[]; users?: number[] };
}

/** A site plugin that extends the app. */
export interface SitePlugin {
  /** Full name, such as "mod_escaperoom". */
  component: string;
  version: string;
  /** Texts by language. */
  lang: Record<string, Record<string, string>>;
  /** What the plugin adds to the app, in the form that the app reads. */
  handlers: Record<string, object>;
  /** The methods that are named in the handlers. All arguments are texts. */
  methods: Record<string, (args: FormRecord, context: CallContext) => SitePluginAnswer>;
}

/** The plugins of a site. There are none until `installPlugins` is called. */
export const installedPlugins = (): SitePlugin[] => [];

/** Adds the plugins to a site, and a block and a course that use them. */
export function installPlugins(site: DemoSite): void {
  site.state(installedPlugins).push(ESCAPE_ROOMS, PARTS);
  site.files.add(ESCAPE_ROOM_STYLES.path, ESCAPE_ROOM_STYLES.text);
  const course = LIGHTHOUSE_COURSE();
  site.courses.push(course);
  addModuleFiles(site.files, course);
  (site.courses.find(({ id }) => id === 2)!.blocks ??= []).push({ id: 79, name: 'riddle', title: 'Riddle of the day' });
}
