/*
 * Turns the times of events into text for display and builds the addresses of the site's calendar
 * pages. An event comes in seconds, is worked on in milliseconds and leaves as HTML: each day gets
 * its words first, then a link around them unless the page is about that day already. Clock times
 * are wrapped with a label for screen readers, which is made from the same HTML without its tags.
 */
import moment from 'moment';
import { CoreConstants } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { Translate } from '@/core/singletons';
import type { AddonCalendarEvent } from '../../types';

export interface AddonCalendarTimeTextOptions {
  /** Whether today is "today". */
  useCommonWords?: boolean;
  /** The day that the page is about, in milliseconds: there is no need for a link to it. */
  seenDay?: number;
  /** Whether to leave out the day. */
  showTime?: boolean;
}

/** The site's page of a day or a month. */
export async function getViewUrl(
  view: string,
  time?: number,
  courseId?: string | number,
  siteId?: string,
): Promise<string> {
  const site = await CoreSites.getSite(siteId);
  // Time is in seconds here. A time or course that is missing or the number 0 adds no parameter.
  return `${site.getURL()}/calendar/view.php?view=${view}${time ? `&time=${time}` : ''}${courseId ? `&course=${courseId}` : ''}`;
}

/** A day in words. */
export function getDayRepresentation(time: number, useCommonWords = true): string {
  // Both times are cut to the start of their day, so calendar days are counted, not spans of 24
  // hours: at 00:10, a time of 23:50 the evening before gives -1.
  const days = moment(time).startOf('day').diff(moment().startOf('day'), 'days');
  // Days further away than one have no entry, so they end up as a date like those without common
  // words.
  const word = useCommonWords
    ? ({ '-1': 'yesterday', 0: 'today', 1: 'tomorrow' } as Record<number, string | undefined>)[days]
    : undefined;
  return word ? Translate.instant(`addon.calendar.${word}`) : CoreTimeUtils.userDate(time, 'core.strftimedayshort');
}

/** When an event is, as HTML. Days are links to their pages. */
export async function formatEventTime(
  event: Pick<AddonCalendarEvent, 'timestart' | 'timeduration'>,
  format: string,
  { useCommonWords = true, seenDay, showTime = false }: AddonCalendarTimeTextOptions,
  siteId?: string,
): Promise<string> {
  const start = event.timestart * 1000;
  const end = start + event.timeduration * 1000;
  const isSameDay = (a: number, b?: number): boolean => b !== undefined && moment(a).isSame(b, 'day');
  const timeOf = (time: number): string => CoreTimeUtils.userDate(time, format);
  const dayOf = async (time: number, withWords: boolean): Promise<string> => {
    const text = getDayRepresentation(time, withWords);
    // Without a seenDay no day counts as seen, so each one becomes a link. The address needs whole
    // seconds again.
    return isSameDay(time, seenDay)
      ? text
      : CoreUrlUtils.buildLink(await getViewUrl('day', Math.floor(time / 1000), undefined, siteId), text);
  };
  const join = (from: string, to: string): string =>
    `${part('core.startingtime', from)} <strong>&raquo;</strong> ${part('core.endingtime', to)}`;

  // An event of 7200 seconds from 23:00 ends at 01:00 on the next day, so both ends need their
  // day. Dates stand there in place of common words, whatever the option says.
  if (event.timeduration && !isSameDay(start, end)) {
    return join(`${await dayOf(start, false)}, ${timeOf(start)}`, `${await dayOf(end, false)}, ${timeOf(end)}`);
  }
  let text = part('core.startingtime', timeOf(start));
  if (event.timeduration === CoreConstants.SECONDS_DAY) text = Translate.instant('addon.calendar.allday');
  else if (event.timeduration) text = join(timeOf(start), timeOf(end));
  // With showTime the day is dropped only here, for events within one day; those over several days
  // have returned above with their days.
  return showTime ? text : `${await dayOf(start, useCommonWords)}, ${text}`;
}

/** A time that screen readers introduce. */
function part(key: string, html: string): string {
  // The HTML can hold the link of a day. Its tags must not be read out, and quotes in the
  // translated text would end the attribute early if they weren't escaped.
  const label = Translate.instant(key, { $a: CoreTextUtils.cleanTags(html) });
  return `<span aria-label="${CoreTextUtils.escapeHTML(label)}">${html}</span>`;
}
