/*
 * Lists and views books through the shared activity helpers, and gives each book the same fixed
 * display settings.
 */
import { byCourses, view } from '../activities';
import type { SiteFunctions } from '../function';

export const book: SiteFunctions = {
  mod_book_get_books_by_courses: byCourses('book', 'books', () => ({
    numbering: 1,
    navstyle: 1,
    customtitles: 0,
    revision: 1,
  })),
  mod_book_view_book: view('book', 'bookid', 'chapterid'),
};
