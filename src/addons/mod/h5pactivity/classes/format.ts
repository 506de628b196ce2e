/*
 * Converts records of attempts and results in place, from seconds to milliseconds, and adds
 * readable durations to attempts. The same objects are returned, so a second call on one would
 * multiply its times by 1000 again.
 */
import { CoreTime } from '@/core/singletons/time';
import type {
  AddonModH5PActivityAttempt,
  AddonModH5PActivityAttemptResults,
  AddonModH5PActivityResult,
  AddonModH5PActivityUserAttempts,
} from '../types';

const UNKNOWN = '-';

// Each record is formatted once, right after the site has sent it: times become milliseconds.

export function formatAttempt<T extends AddonModH5PActivityAttempt>(attempt: T): T {
  const { duration } = attempt;
  // A time of 1700 becomes 1700000, while duration itself is left as it came. A duration of 0 is
  // shown as a dash, like a missing one.
  return Object.assign(attempt, {
    timecreated: attempt.timecreated * 1000,
    timemodified: attempt.timemodified * 1000,
    success: attempt.success ?? null,
    durationReadable: duration ? CoreTime.formatTime(duration, 3) : UNKNOWN,
    durationCompact: duration ? CoreTime.formatTimeShort(duration) : UNKNOWN,
  });
}

export function formatResult(result: AddonModH5PActivityResult): AddonModH5PActivityResult {
  return Object.assign(result, { timecreated: result.timecreated * 1000 });
}

export function formatAttemptResults(attempt: AddonModH5PActivityAttemptResults): AddonModH5PActivityAttemptResults {
  attempt.results?.forEach(formatResult);
  return formatAttempt(attempt);
}

export function formatUserAttempts(user: AddonModH5PActivityUserAttempts): AddonModH5PActivityUserAttempts {
  // An attempt that stood in both lists as the same object would be converted twice.
  [...user.attempts, ...(user.scored?.attempts ?? [])].forEach(formatAttempt);
  return user;
}
