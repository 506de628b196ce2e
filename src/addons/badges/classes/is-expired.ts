import type { AddonBadgesUserBadge } from '../types';

/** @param now In seconds. */
export const isBadgeExpired = ({ dateexpire }: AddonBadgesUserBadge, now: number): boolean =>
  !!dateexpire && now >= dateexpire;
