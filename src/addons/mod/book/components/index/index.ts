import { Component, type OnInit } from '@angular/core';
import { CoreCourseModuleMainResourceComponent } from '@/core/features/course/classes/main-resource-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_BOOK_COMPONENT, ADDON_MOD_BOOK_PAGE_NAME } from '../../constants';
import { AddonModBook } from '../../services/book';
import type { AddonModBookBook, AddonModBookChapter } from '../../types';

/** The way into a book: its table of contents, and a button to read on. */
@Component({
  selector: 'addon-mod-book-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModBookIndexComponent extends CoreCourseModuleMainResourceComponent implements OnInit {
  override component = ADDON_MOD_BOOK_COMPONENT;
  protected override pluginName = 'book';
  protected override checkCompletionAfterLog = false; // a book can only be complete after its last chapter

  book?: AddonModBookBook;
  chapters: AddonModBookChapter[] = [];
  hasStartedBook = false;

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent();
  }

  /** @param chapterId Default: where the user has put the book down, or the first chapter. */
  async openBook(chapterId?: number): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_BOOK_PAGE_NAME}/${this.courseId}/${this.module.id}/contents`, {
      params: { chapterId },
    });
    this.hasStartedBook = true;
  }

  protected override async fetchContent(refresh = false): Promise<void> {
    await Promise.all([this.loadBook(), this.loadTOC(refresh)]);
  }

  protected async loadBook(): Promise<void> {
    const book = await AddonModBook.getBook(this.courseId, this.module.id);
    this.book = book;
    this.description = book.intro;
    this.dataRetrieved.emit(book);
    this.hasStartedBook ||= (await AddonModBook.getLastChapterViewed(book.id)) !== undefined;
  }

  protected async loadTOC(refresh = false): Promise<void> {
    // without this, a refresh would show the chapters that came with the course, however old
    const ignoreCache = refresh && CoreNetwork.isOnline();
    this.chapters = AddonModBook.getTocList(
      await CoreCourse.getModuleContents(this.module, this.courseId, undefined, false, ignoreCache),
    );
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModBook.invalidateContent(this.module.id, this.courseId);
  }

  protected override async logActivity(): Promise<void> {
    if (this.module.instance) await CoreUtils.ignoreErrors(AddonModBook.logView(this.module.instance));
    await this.analyticsLogEvent('mod_book_view_book');
  }
}
