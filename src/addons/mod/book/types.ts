import type { CoreTagItem } from '@/core/features/tag/types';
import type { CoreWSFile } from '@/core/services/file-helper';

/** A book in the answer of "mod_book_get_books_by_courses". */
export interface AddonModBookBook {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** See `AddonModBookNumbering`. */
  numbering: number;
  navstyle: number;
}

/** A chapter as the site lists it. */
export interface AddonModBookTocItem {
  /** HTML. */
  title: string;
  /** The chapter's id, followed by "/index.html". */
  href: string;
  /** 0 for a chapter, 1 for a subchapter. */
  level: number | string;
  hidden?: number | string;
  subitems?: AddonModBookTocItem[];
}

export interface AddonModBookChapter {
  id: number;
  /** HTML. */
  title: string;
  level: number | string;
  /** Such as "2.3."; hidden ones have an "x". */
  indexNumber: string;
  hidden: boolean;
}

/** The files of each chapter, by its id. */
export type AddonModBookContentsMap = Record<string, AddonModBookChapterFiles | undefined>;

export interface AddonModBookChapterFiles {
  /** Address of the chapter's text. */
  indexUrl?: string;
  /** Addresses of the files that the text can refer to, by their paths relative to the text. */
  paths: Record<string, string>;
  tags?: CoreTagItem[];
}
