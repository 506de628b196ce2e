/*
 * Tells a page's main HTML file from the files it uses, and has the stored text read with the
 * addresses of those files filled in.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { getContentPath } from '@/core/features/course/classes/content-path';
import { readStoredPage } from '@/core/features/course/classes/stored-page';
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_PAGE_COMPONENT } from '../constants';

const MAIN_PAGE_PATH = '/mod_page/content/index.html';

/** Makes the text of a page out of its files. */
@Injectable({ providedIn: 'root' })
export class AddonModPageHelperProvider {
  /** The text of a page, with the addresses of its files in it. */
  async getPageHtml(contents: CoreCourseModuleContentFile[], moduleId: number): Promise<string> {
    // If several files qualify, the last one counts. One without an address is treated like a
    // missing main file.
    const url = contents.findLast((file) => this.isMainPage(file))?.fileurl;
    if (!url) throw new CoreError('Could not locate the index page');

    // Maps each other file's decoded path to its address, for example `drawings/truss of
    // steel.svg`. If two files share a path, the later one wins.
    const files = contents
      .filter((file) => !this.isMainPage(file))
      .map((file): [string, string] => [CoreTextUtils.decodeURIComponent(getContentPath(file)), file.fileurl]);
    return readStoredPage(url, Object.fromEntries(files), ADDON_MOD_PAGE_COMPONENT, moduleId);
  }

  isMainPage({ filename, fileurl = '' }: Partial<CoreCourseModuleContentFile>): boolean {
    // The name alone isn't enough, since a subfolder can have an `index.html` too. The path may be
    // plain or encoded, but something has to precede it in the address.
    return (
      filename === 'index.html' &&
      [MAIN_PAGE_PATH, encodeURIComponent(MAIN_PAGE_PATH)].some((path) => fileurl.indexOf(path) > 0)
    );
  }
}

export const AddonModPageHelper = makeSingletonProxy(AddonModPageHelperProvider);
