/*
 * Holds the choices that the timeline offers and what each filter means in days. The option lists
 * pair each value with the key of its text.
 */
import type { AddonBlockTimelineDateRange } from '../../types';

export enum AddonBlockTimelineSort {
  ByDates = 'sortbydates',
  ByCourses = 'sortbycourses',
}

export type AddonBlockTimelineFilter = 'all' | 'next30days' | 'next3months' | 'next6months' | 'next7days' | 'overdue';

/**
 * Days are counted from today: `from` is the first day included, `to` the first one left out. So
 * `next7days` covers today and the six days after it, and `overdue` still includes today. Without
 * `to` the range has no end.
 */
export const DATE_RANGES: Record<AddonBlockTimelineFilter, AddonBlockTimelineDateRange> = {
  all: { from: -14 },
  overdue: { from: -14, to: 1 },
  next7days: { from: 0, to: 7 },
  next30days: { from: 0, to: 30 },
  next3months: { from: 0, to: 90 },
  next6months: { from: 0, to: 180 },
};

interface Option<T> {
  value: T;
  /** Key of its text. */
  name: string;
}

const toOption = <T extends string>(value: T): Option<T> => ({ value, name: `addon.block_timeline.${value}` });

export const STATUS_OPTIONS: Option<AddonBlockTimelineFilter>[] = [
  { value: 'all', name: 'core.all' },
  toOption('overdue'),
];
export const DATE_OPTIONS = (['next7days', 'next30days', 'next3months', 'next6months'] as const).map(toOption);
export const SORT_OPTIONS = [AddonBlockTimelineSort.ByDates, AddonBlockTimelineSort.ByCourses].map(toOption);
