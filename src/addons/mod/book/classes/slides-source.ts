/*
 * Supplies the slides of a book, one for each chapter, with its text and tags. The loads have to
 * run in order: `loadBookData` sets the module and settles where to begin, `loadContents` needs
 * that module to fill the chapters and the map of their files, and `loadItems` builds the slides
 * from both.
 */
import { CoreError } from '@/core/classes/errors/error';
import { CoreSwipeSlidesItemsManagerSource } from '@/core/classes/items-management/swipe-slides-items-manager-source';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreTagItem } from '@/core/features/tag/types';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { AddonModBook } from '../services/book';
import type { AddonModBookBook, AddonModBookChapter, AddonModBookContentsMap } from '../types';

/** A chapter on a slide. */
export interface AddonModBookSlide {
  id: number;
  /** HTML. */
  content: string;
  tags: CoreTagItem[];
}

/** The chapters of a book, with their texts. */
export class AddonModBookSlidesItemsManagerSource extends CoreSwipeSlidesItemsManagerSource<AddonModBookSlide> {
  module?: CoreCourseModuleData;
  book?: AddonModBookBook;
  chapters: AddonModBookChapter[] = [];
  contentsMap: AddonModBookContentsMap = {};

  /** @param initialChapterId Default: where the user has put the book down. */
  constructor(
    readonly courseId: number,
    readonly cmId: number,
    readonly hasTags: boolean,
    initialChapterId?: number,
  ) {
    // Without an id the initial item stays unset, which is the sign for `loadBookData` to look up
    // the stored chapter.
    super(initialChapterId ? { id: initialChapterId } : undefined);
  }

  override getItemId({ id = 0 }: Partial<AddonModBookSlide>): number {
    return id;
  }

  async loadBookData(): Promise<{ module: CoreCourseModuleData; book: AddonModBookBook }> {
    const { courseId, cmId } = this;
    const [module, book] = await Promise.all([
      CoreCourse.getModule(cmId, courseId),
      AddonModBook.getBook(courseId, cmId),
    ]);
    this.module = module;
    this.book = book;
    // A chapter that was asked for takes precedence over the stored one. When neither exists, the
    // initial item stays unset.
    if (!this.initialItem) {
      const id = await AddonModBook.getLastChapterViewed(book.id);
      if (id) this.initialItem = { id };
    }
    return { module, book };
  }

  async loadContents(): Promise<void> {
    // Before `loadBookData` has succeeded there is no module to read, and the lists stay as they
    // are.
    if (!this.module) return;
    const contents = await CoreCourse.getModuleContents(this.module, this.courseId);
    this.contentsMap = AddonModBook.getContentsMap(contents);
    this.chapters = AddonModBook.getTocList(contents);
  }

  override async invalidateContent(): Promise<void> {
    await AddonModBook.invalidateContent(this.cmId, this.courseId);
  }

  protected override async loadItems(): Promise<AddonModBookSlide[]> {
    try {
      // The slides keep the order of the chapters, whichever text arrives first. A single text
      // that cannot be read makes the whole load fail.
      return await Promise.all(
        this.chapters.map(async ({ id }) => ({
          id,
          content: await AddonModBook.getChapterContent(this.contentsMap, id, this.cmId),
          tags: this.hasTags ? (this.contentsMap[id]?.tags ?? []) : [],
        })),
      );
    } catch (error) {
      // An error that can explain itself is passed on; one without a message is replaced by a
      // general, translated one.
      if (CoreTextUtils.getErrorMessageFromError(error)) throw error;
      throw new CoreError(Translate.instant('addon.mod_book.errorchapter'));
    }
  }
}
