import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { Translate } from '@/core/singletons';
import { AddonModAssignSubmissionStatuses as Status } from '../../constants';
import { AddonModAssignHelper } from '../../services/assign-helper';
import type { AddonModAssignAssign, AddonModAssignSubmission, AddonModAssignSubmissionStatus } from '../../types';

/** How much time is left or, after the end, how early or late the work was. */
export interface AddonModAssignTimeLeft {
  /** May be HTML. */
  text: string;
  marker: '' | 'timeremaining' | 'earlysubmission' | 'latesubmission' | 'overdue';
  /** End of a timed attempt that is still running, in seconds; 0 for none. */
  endTime: number;
  isOver: boolean;
}

const NO_TIME_LIMIT: AddonModAssignTimeLeft = { text: '', marker: '', endTime: 0, isOver: false };

export function getTimeLeft(
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission | undefined,
  status: AddonModAssignSubmissionStatus,
): AddonModAssignTimeLeft {
  const { lastattempt, gradingsummary } = status;
  const timelimit = assign.timelimit || 0;
  const isLimited = !!timelimit && !!submission?.timestarted;
  if (assign.duedate <= 0 && !isLimited) return NO_TIME_LIMIT;

  const now = CoreSiteClock.timestamp();
  const due = Math.max(assign.duedate, lastattempt?.extensionduedate || 0);
  const isDue = due > 0 && due <= now;
  if (submission?.status === Status.SUBMITTED) {
    // Work with a time limit is compared with that limit, unless the due date has passed. All other work is compared
    // with the due date.
    const isTimed = isLimited && !isDue;
    const early = isTimed
      ? timelimit - (submission.timemodified - submission.timecreated)
      : due - submission.timemodified;
    const keys = isTimed ? ['submittedundertime', 'submittedovertime'] : ['submittedearly', 'submittedlate'];
    return {
      ...NO_TIME_LIMIT,
      text: describe(early >= 0 ? keys[0] : keys[1], Math.abs(early)),
      marker: early >= 0 ? 'earlysubmission' : 'latesubmission',
    };
  }
  if (isDue) {
    const isOpen = lastattempt?.submissionsenabled || gradingsummary?.submissionsenabled;
    return {
      ...NO_TIME_LIMIT,
      text: describe(isOpen ? 'overdue' : 'duedatereached', now - due),
      marker: 'overdue',
      isOver: true,
    };
  }
  if (isLimited)
    return {
      ...NO_TIME_LIMIT,
      marker: 'timeremaining',
      endTime: AddonModAssignHelper.calculateEndTime(assign, submission),
    };
  return { ...NO_TIME_LIMIT, text: CoreTimeUtils.formatTime(due - now), marker: 'timeremaining' };
}

const describe = (key: string, seconds: number): string =>
  Translate.instant(`addon.mod_assign.${key}`, { $a: CoreTimeUtils.formatTime(seconds) });
