import type { SiteLesson } from './lessons';
import { isQuestion, Jumps, type SiteLessonPage, Types } from './pages';
import type { SiteRetake } from './retakes';

const HIDDEN = [Types.endOfBranch, Types.cluster, Types.endOfCluster];

/** The page to which a jump leads, which may be a structural page that is never shown. -9 for the end of the lesson. */
export function followJump({ pages }: SiteLesson, page: SiteLessonPage, jump: number, retake?: SiteRetake): number {
  const index = pages.indexOf(page);
  const next = pages[index + 1]?.id ?? Jumps.end;
  if (jump === Jumps.same) return page.id;
  if (jump === Jumps.next) return next;
  if (jump !== Jumps.unseenInCluster && jump !== Jumps.unseenInBranch) return jump;

  // the questions from here to the end of the cluster or branch
  const last = pages.findIndex(
    ({ qtype }, place) => place > index && (qtype === Types.endOfCluster || qtype === Types.endOfBranch),
  );
  const seen = retake?.attempts.map(({ pageid }) => pageid) ?? [];
  return (
    pages.slice(index + 1, last).find((candidate) => isQuestion(candidate) && !seen.includes(candidate.id))?.id ??
    pages[last]?.id ??
    next
  );
}

/** The page that is shown when a jump has led to a structural page. `undefined` at the end of the lesson. */
export function findShownPage(lesson: SiteLesson, pageId: number, retake?: SiteRetake): SiteLessonPage | undefined {
  const page = lesson.pages.find(({ id }) => id === pageId);
  return page && HIDDEN.includes(page.qtype)
    ? findShownPage(lesson, followJump(lesson, page, page.answers[0].jumpto, retake), retake)
    : page;
}
