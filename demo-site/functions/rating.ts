/*
 * Stores the ratings that users give to items of activities, in one list that
 * site.state(allRatings) hands out. A rating belongs to the key from keyOf and to the id of its
 * rater, and rateItem is the place where the list changes. ratingInfoOf and the two web service
 * functions filter the list by key and let aggregate combine the values. Teachers may rate and see
 * who rated, while the author of an item sees just the combined result.
 */
import { enterCourse, teaches } from '../course-access';
import { fullName } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, optional, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';
import { pictureUrl } from './user';

/**
 * One rating by one person. rateItem keeps at most one record for each pair of key and userid.
 */
interface SiteRating {
  /** Identifies the activity and the item. */
  key: string;
  /**
   * Id of the person who gave the rating, not of the item's author.
   */
  userid: number;
  value: number;
  /**
   * Time of the rating in whole seconds, not milliseconds.
   */
  timemodified: number;
}

/** An activity with items that users can rate, and its settings for that. */
export interface RatedActivity {
  /** Id of the course module. */
  cmid: number;
  /** "mod_forum" … */
  component: string;
  ratingarea: string;
  /** How ratings are combined: 0 not at all, 1 average, 2 count, 3 maximum, 4 minimum, 5 sum. */
  assessed: number;
  /** The highest value of a numeric scale, or the negative id of a scale with words. */
  scale: number;
}

export interface RatedItem {
  id: number;
  /** Id of the author. */
  userid: number;
}

/**
 * A value that removes a rating: rateItem drops the old record and stores no new one.
 */
const UNSET = -999;
/**
 * Scales with words, under their positive id, while activities name them with a minus. Values
 * count from 1, so value 2 on scale -2 means "Separate and connected".
 */
const WORDS: Record<number, string[]> = {
  2: ['Mostly separate knowing', 'Separate and connected', 'Mostly connected knowing'],
};

/**
 * The initial state of a site. rateItem changes the list in place without handing it back, so it
 * needs the same array from site.state at each call.
 */
const allRatings = (): SiteRating[] => [];

/** How somebody has rated an item of an activity. */
export const ratingOf = (
  { component, ratingarea, cmid }: Pick<RatedActivity, 'component' | 'ratingarea' | 'cmid'>,
  itemId: number,
  username: string,
  site: DemoSite,
): number | undefined =>
  site
    .state(allRatings)
    .find(({ key, userid }) => key === keyOf(component, ratingarea, cmid, itemId) && userid === site.user(username).id)
    ?.value;

/**
 * Joins the parts that identify an item, so "mod_forum", "post", 12 and 7 give
 * "mod_forum:post:12:7". Item ids alone could clash between components or areas.
 */
const keyOf = (component: string, ratingarea: string, cmid: number, itemid: number): string =>
  [component, ratingarea, cmid, itemid].join(':');

/** Adds a rating, so that some items have ratings from the start. */
export function rateItem(
  activity: RatedActivity,
  itemId: number,
  username: string,
  value: number,
  { site }: Pick<CallContext, 'site'>,
): void {
  const key = keyOf(activity.component, activity.ratingarea, activity.cmid, itemId);
  const all = site.state(allRatings);
  const { id: userid } = site.user(username);
  // An old rating by the same person goes first, so that rating again replaces the value instead
  // of counting twice. The new record moves to the end of the list.
  const old = all.findIndex((rating) => rating.key === key && rating.userid === userid);
  if (old >= 0) all.splice(old, 1);
  if (value !== UNSET) all.push({ key, userid, value, timemodified: Math.floor(Date.now() / 1000) });
}

/**
 * Combines values in the way that assessed selects, and returns text. For 60, 85 and 90 the
 * average is 78.333…, which becomes "78.3".
 */
function aggregate(ratings: SiteRating[], assessed: number): string {
  const values = ratings.map(({ value }) => value);
  const sum = values.reduce((total, value) => total + value, 0);
  // Without values the average would be 0 / 0 and the maximum -Infinity, so the answer is empty
  // text. ratingInfoOf turns that into the number 0.
  if (!values.length) return '';
  // The position in this list is the code in assessed, so the order must not change.
  const results = [0, sum / values.length, values.length, Math.max(...values), Math.min(...values), sum];
  return String(Math.round(results[assessed] * 10) / 10);
}

/** What the site tells about ratings in the answers that list the items of an activity. */
export function ratingInfoOf(activity: RatedActivity, items: RatedItem[], context: CallContext) {
  const { cmid, component, ratingarea, assessed, scale } = activity;
  const { course } = context.site.module(cmid);
  const isTeacher = teaches(context.user, course);
  // A numeric scale of 10 looks up -10 and finds nothing, which marks it as numeric below. Scale
  // -2 finds the three words, and its maximum is then 3.
  const words = WORDS[-scale] as string[] | undefined;
  return {
    contextid: cmid + 10_000,
    component,
    ratingarea,
    canviewall: isTeacher,
    canviewany: isTeacher,
    scales: assessed
      ? [
          {
            id: scale,
            ...(isTeacher && {
              name: words ? 'Separate and connected ways of knowing' : '',
              max: words?.length ?? scale,
              isnumeric: !words,
              ...(words && { items: words.map((name, index) => ({ name, value: index + 1 })) }),
            }),
          },
        ]
      : [],
    ratings: assessed
      ? items.map(({ id, userid }) => {
          // The ratings of this item by all raters, not just those by the current user.
          const own = context.site
            .state(allRatings)
            .filter(({ key }) => key === keyOf(component, ratingarea, cmid, id));
          // Authors see the combined result for their own items, but the rating member is left for
          // teachers.
          const canView = isTeacher || userid === context.user.id;
          return {
            itemid: id,
            scaleid: scale,
            userid: context.user.id,
            canrate: isTeacher && userid !== context.user.id,
            canviewaggregate: canView,
            ...(canView && {
              aggregate: Number(aggregate(own, assessed)),
              aggregatestr: aggregate(own, assessed),
              aggregatelabel: '',
              count: own.length,
            }),
            ...(isTeacher && { rating: own.find((rating) => rating.userid === context.user.id)?.value }),
          };
        })
      : [],
  };
}

/**
 * Parameters that both functions share to identify an item and its scale.
 */
const item = { contextlevel: text, instanceid: int, component: text, ratingarea: text, itemid: int, scaleid: int };

export const rating: SiteFunctions = {
  core_rating_add_rating: siteFunction(
    { ...item, rating: int, rateduserid: int, aggregation: optional(int, 0) },
    (params, context) => {
      const { site, user } = context;
      const { instanceid: cmid, component, ratingarea, itemid, scaleid: scale, aggregation: assessed } = params;
      if (!teaches(user, enterCourse(site.module(cmid).course.id, context)) || params.rateduserid === user.id) {
        throw new SiteRefusal('ratepermissiondenied', 'You do not have permission to rate this item');
      }
      // A scale with words allows values up to the number of its words, so 3 for scale -2. A
      // numeric scale is its own maximum.
      const max = scale < 0 ? WORDS[-scale].length : scale;
      // UNSET is below 0 and would fail the range check, so it is let through to make removal
      // possible.
      if (params.rating !== UNSET && (params.rating < 0 || params.rating > max))
        throw new SiteRefusal('invalidnum', 'Invalid rating');

      rateItem({ cmid, component, ratingarea, assessed, scale }, itemid, user.username, params.rating, context);
      // Read after rateItem has run, so that the aggregate and the count in the answer include the
      // change.
      const ratings = site.state(allRatings).filter(({ key }) => key === keyOf(component, ratingarea, cmid, itemid));
      return { success: true, aggregate: aggregate(ratings, assessed), count: ratings.length, itemid, warnings: [] };
    },
  ),

  core_rating_get_item_ratings: siteFunction({ ...item, sort: optional(text, 'timemodified') }, (params, context) => {
    const { site, user } = context;
    const { instanceid: cmid, component, ratingarea, itemid, scaleid } = params;
    if (!teaches(user, enterCourse(site.module(cmid).course.id, context)))
      throw new SiteRefusal('noviewrate', "You can't see who has rated this.");
    // The ids in the answer are positions in the filtered list, counted from 1. They are not
    // stored and can shift when a rating is replaced or removed.
    return {
      ratings: site
        .state(allRatings)
        .filter(({ key }) => key === keyOf(component, ratingarea, cmid, itemid))
        .map(({ userid, value, timemodified }, index) => {
          const rater = site.user(userid);
          return {
            id: index + 1,
            userid,
            userpictureurl: pictureUrl(rater, context),
            userfullname: fullName(rater),
            rating: scaleid < 0 ? WORDS[-scaleid][value - 1] : `${value} / ${scaleid}`,
            timemodified,
          };
        }),
      warnings: [],
    };
  }),
};
