/*
 * Offers everything about books through one service: their records, their chapters and texts, the
 * last viewed chapter, the log and the invalidation. Records and requests go through shared course
 * classes and the parsing through `book-contents`, while this class ties them together under one
 * component name. Reading a text takes two steps: `getContentsMap` sorts the files, and
 * `getChapterContent` looks up a chapter in the result.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { readStoredPage } from '@/core/features/course/classes/stored-page';
import { CoreCourse, type CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_BOOK_COMPONENT } from '../constants';
import type { AddonModBookBook, AddonModBookChapter, AddonModBookContentsMap } from '../types';
import * as contents from './book-contents';

const COMPONENT = ADDON_MOD_BOOK_COMPONENT;

/** What the site knows of books, and where the user has put one down. */
@Injectable({ providedIn: 'root' })
export class AddonModBookProvider {
  static readonly COMPONENT = COMPONENT;

  /**
   * Has to stay above the fields that follow: fields are initialised from top to bottom, and those
   * read from this one.
   */
  private readonly records = new CoreCourseModuleRecords<AddonModBookBook>(
    'mod_book_get_books_by_courses',
    'books',
    COMPONENT,
    `${COMPONENT}:book:`,
  );

  /**
   * Bound to the records, because a call through this service would otherwise run with the service
   * as `this`.
   */
  readonly getBookByField = this.records.get.bind(this.records);
  readonly getBookDataCacheKey = this.records.getCacheKey;
  readonly invalidateBookData = this.records.invalidate.bind(this.records);
  readonly isPluginEnabled = canDownloadFiles;

  // Chapters, out of what the site sends as the contents of the course module.
  readonly getToc = contents.getToc;
  /**
   * The parsing functions need no state, so they are exposed as they are, for callers that only
   * have the service.
   */
  readonly getTocList = contents.getTocList;
  readonly getContentsMap = contents.getContentsMap;
  readonly isFileDownloadable = contents.isFile;

  /**
   * Looks a book up by its course module id. The methods below for the last viewed chapter and the
   * log take the id of the book itself instead.
   */
  getBook(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModBookBook> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  /**
   * First in reading order, even if that chapter is hidden. An empty or missing list gives
   * undefined.
   */
  getFirstChapter(chapters?: AddonModBookChapter[]): number | undefined {
    return chapters?.[0]?.id;
  }

  /** The text of a chapter, with the addresses of its files in it. */
  async getChapterContent(contentsMap: AddonModBookContentsMap, chapterId: number, moduleId: number): Promise<string> {
    // The fallback makes an unknown chapter end in the same error as a chapter without an index
    // page.
    const { indexUrl, paths } = contentsMap[chapterId] ?? { paths: {} };
    if (!indexUrl) throw new CoreError('Could not locate the index chapter.');
    return readStoredPage(indexUrl, paths, COMPONENT, moduleId);
  }

  async getLastChapterViewed(id: number, siteId?: string): Promise<number | undefined> {
    const viewed = await (await CoreSites.getSite(siteId)).getLastViewed(COMPONENT, id);
    // Without a stored entry the conversion gives NaN, which is turned into undefined, so callers
    // can tell that the book was not started.
    const chapterId = Number(viewed?.value);
    return isNaN(chapterId) ? undefined : chapterId;
  }

  async storeLastChapterViewed(id: number, chapterId: number, courseId: number, siteId?: string): Promise<void> {
    // The course id is kept beside the chapter, as a string in the extra data.
    await (await CoreSites.getSite(siteId)).storeLastViewed(COMPONENT, id, chapterId, { data: String(courseId) });
  }

  /** Has the book, its files and its course module asked for again. */
  async invalidateContent(
    moduleId: number,
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    // The records of books are invalidated for the whole course, but files and module just for
    // this one course module.
    await CoreUtils.allPromises([
      this.invalidateBookData(courseId, siteId),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, moduleId),
      CoreCourse.invalidateModule(moduleId, siteId),
    ]);
  }

  /** @param chapterId Absent when only the table of contents is seen. */
  async logView(id: number, chapterId?: number, siteId?: string): Promise<void> {
    // The chapter is left out entirely when there is none: book 5 alone sends only `bookid`, and
    // with chapter 12 `chapterid` is added.
    await CoreCourseLogHelper.log(
      'mod_book_view_book',
      { bookid: id, ...(chapterId && { chapterid: chapterId }) },
      COMPONENT,
      id,
      siteId,
    );
  }
}

/**
 * Other code calls the service through this proxy, without having it injected.
 */
export const AddonModBook = makeSingletonProxy(AddonModBookProvider);
