import type { AddonModScormDownloadEvent } from '../../services/handlers/prefetch';

/** What the user sees of a download. */
export interface AddonModScormShownProgress {
  /** Key of what it is doing. */
  message?: string;
  /** With one decimal. Absent while nobody knows. */
  percentage?: string;
}

/**
 * @param before What was shown until now.
 * @param packageSize In bytes: transfers don't know how much is to come.
 */
export function describeProgress(
  { downloading, message, progress: { loaded, total } = {} }: AddonModScormDownloadEvent,
  before: AddonModScormShownProgress,
  packageSize?: number,
): AddonModScormShownProgress {
  const whole = downloading ? packageSize : total;
  const percentage = loaded && whole ? (loaded / whole) * 100 : -1;
  return {
    message: message ?? before.message,
    percentage: percentage >= 0 && percentage <= 100 ? percentage.toFixed(1) : undefined,
  };
}
