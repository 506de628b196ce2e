import { AddonModLessonJumps as Jumps, AddonModLessonPageSubtypes as Subtypes } from '../../constants';
import type {
  AddonModLessonLessonWSData,
  AddonModLessonPageAnswer,
  AddonModLessonPageEntry,
  AddonModLessonPageIndex,
  AddonModLessonPageWSData,
  AddonModLessonPossibleJumps,
} from '../../types';

/** Jumps that only lead on, and so follow a correct answer. */
const ONWARDS = [Jumps.NEXT_PAGE, Jumps.UNSEEN_BRANCH_PAGE, Jumps.RANDOM_PAGE, Jumps.CLUSTER, Jumps.END_OF_LESSON];

/** Stands in a list of pages where one was taken out. */
const NO_PAGE = 0;

export function createPagesIndex(entries: AddonModLessonPageEntry[]): AddonModLessonPageIndex {
  return Object.fromEntries(entries.map(({ page }) => [page.id, page]));
}

/** The pages after a page, until one of these types comes. */
export function getSubpagesOf(
  pages: AddonModLessonPageIndex,
  pageId: number,
  ends: number[],
): AddonModLessonPageWSData[] {
  const found = new Set<AddonModLessonPageWSData>();
  let page: AddonModLessonPageWSData | undefined = pages[pages[pageId]?.nextpageid];
  while (page && !ends.includes(page.qtype) && !found.has(page)) {
    found.add(page);
    page = pages[page.nextpageid];
  }
  return [...found];
}

/**
 * Counts a page among those that a user can see. A cluster counts once, in place of the pages in it that the user has
 * seen.
 *
 * @param validPages The pages that count so far. This adds to them.
 * @param viewedPagesIds What the user has seen. This changes it.
 * @returns The page that comes next.
 */
export function validPageAndView(
  pages: AddonModLessonPageIndex,
  page: AddonModLessonPageWSData,
  validPages: Record<number, number>,
  viewedPagesIds: number[],
): number {
  if (page.qtype !== Subtypes.END_OF_CLUSTER && page.qtype !== Subtypes.END_OF_BRANCH) validPages[page.id] = 1;

  if (page.qtype === Subtypes.CLUSTER) {
    for (const { id } of getSubpagesOf(pages, page.id, [Subtypes.END_OF_CLUSTER])) {
      const index = viewedPagesIds.indexOf(id);
      if (index < 0) continue;
      viewedPagesIds[index] = NO_PAGE;
      if (!viewedPagesIds.includes(page.id)) viewedPagesIds.push(page.id);
    }
  }
  return page.nextpageid;
}

/** Whether a jump follows a correct answer: one that leads on, and not back. */
export function jumptoIsCorrect(pageId: number, jumpTo: number | undefined, pages: AddonModLessonPageIndex): boolean {
  if (!jumpTo) return false;
  return (
    ONWARDS.includes(jumpTo) || (jumpTo !== pageId && getSubpagesOf(pages, pageId, []).some(({ id }) => id === jumpTo))
  );
}

export function isAnswerCorrect(
  lesson: AddonModLessonLessonWSData,
  pageId: number,
  { score = 0, jumpto = 0 }: AddonModLessonPageAnswer,
  pages: AddonModLessonPageIndex,
): boolean {
  return lesson.custom ? score > 0 : jumptoIsCorrect(pageId, jumpto, pages);
}

/** The page to which a jump leads, as far as the site has said. */
export function getNewPageId(pageId: number, jumpTo: number, jumps: AddonModLessonPossibleJumps): number {
  return jumps[pageId]?.[jumpTo]?.calculatedjump ?? (jumpTo || pageId);
}

/**
 * The page to which a jump leads. If the site hasn't told, this answers the next page; -9 stands for the end of the
 * lesson.
 */
export function resolveJump(
  pageId: number,
  jumpTo: number,
  jumps: AddonModLessonPossibleJumps,
  pages: AddonModLessonPageIndex,
): number {
  const newPageId = getNewPageId(pageId, jumpTo, jumps);
  return newPageId > 0 || newPageId === Jumps.END_OF_LESSON
    ? newPageId
    : pages[pageId]?.nextpageid || Jumps.END_OF_LESSON;
}

/** Whether the lesson has jumps that work otherwise for teachers. */
export function lessonDisplayTeacherWarning(jumps?: AddonModLessonPossibleJumps): boolean {
  return Object.values(jumps ?? {}).some((ofPage) => Jumps.CLUSTER in ofPage || Jumps.UNSEEN_BRANCH_PAGE in ofPage);
}
