import type { FormRecord } from '@/protocol';
import type { CallContext } from '../function';
import type { DemoSite } from '../site';
import { addModuleFiles } from './course-files';
import { ESCAPE_ROOMS, ESCAPE_ROOM_STYLES } from './siteplugins/escape-rooms';
import { LIGHTHOUSE_COURSE } from './siteplugins/lighthouse';
import { PARTS } from './siteplugins/parts';

/** What a method of a plugin answers. Values of `otherdata` that are no text go out as JSON. */
export interface SitePluginAnswer {
  /** The first one is shown. */
  templates?: Record<string, string>;
  javascript?: string;
  otherdata?: Record<string, unknown>;
  files?: object[];
  restrict?: { courses?: number[]; users?: number[] };
}

/** A plugin that adds to the app. */
export interface SitePlugin {
  /** Its full name, such as "mod_escaperoom". */
  component: string;
  version: string;
  /** Its texts by language. */
  lang: Record<string, Record<string, string>>;
  /** What it adds, as the app reads it. */
  handlers: Record<string, object>;
  /** The methods that the handlers name. Their arguments are texts. */
  methods: Record<string, (args: FormRecord, context: CallContext) => SitePluginAnswer>;
}

/** The plugins of a site. There are none until somebody installs them, as in most places. */
export const installedPlugins = (): SitePlugin[] => [];

/** Gives a site its plugins, a block and a course that show them. */
export function installPlugins(site: DemoSite): void {
  site.state(installedPlugins).push(ESCAPE_ROOMS, PARTS);
  site.files.add(ESCAPE_ROOM_STYLES.path, ESCAPE_ROOM_STYLES.text);
  const course = LIGHTHOUSE_COURSE();
  site.courses.push(course);
  addModuleFiles(site.files, course);
  (site.courses.find(({ id }) => id === 2)!.blocks ??= []).push({ id: 79, name: 'riddle', title: 'Riddle of the day' });
}
