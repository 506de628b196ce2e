/*
 * Plays rating against a demo site, from storing a rating on the device through sending it later
 * to the select that shows it. Most of the tests go offline to make ratings wait, then switch to
 * wifi and sync, and compare what is still stored with the events and warnings. The numbers belong
 * together: activity 212 in course 2, discussion 3 with posts 7 and 8 by user 3, and scale 5,
 * whose highest value is 5.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { type RatedActivity, ratingInfoOf } from '../../../../demo-site/functions/rating';
import type { DemoSite } from '../../../../demo-site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreCourseSync } from '@/core/features/course/services/course-sync';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreRatingComponentsModule } from './components/components.module';
import { CoreRatingRateComponent } from './components/rate/rate';
import { CORE_RATING_SAVED, CORE_RATING_SYNCED, CORE_RATING_UNSET_RATING } from './constants';
import { CORE_RATING_SCHEMA } from './services/database';
import { CoreRating, CoreRatingProvider } from './services/rating';
import { CoreRatingOffline } from './services/rating-offline';
import { CoreRatingSync } from './services/rating-sync';
import type { CoreRatingInfo } from './types';

const useSite = () => useLoggedInSite('teacher', { schemas: [CORE_RATING_SCHEMA] });

/** Rates a post of a discussion. */
const rate = (postId: number, rating: number, discussionId = 3) =>
  CoreRating.addRating('mod_forum', 'post', 'module', 212, postId, discussionId, 2, 5, rating, 3, 1);
/**
 * Reads discussion 3 alone, so a rating that was given with another discussionId doesn't show up
 * here.
 */
const stored = () => CoreRatingOffline.getRatings('mod_forum', 'post', 'module', 212, 3);

/** Shows the select for rating a post, with the data that the site has sent about all posts. */
async function choose(demoSite: DemoSite, itemId: number) {
  const activity: RatedActivity = { cmid: 212, component: 'mod_forum', ratingarea: 'post', assessed: 1, scale: 5 };
  const ratingInfo = ratingInfoOf(
    activity,
    [
      { id: 7, userid: 3 },
      { id: 8, userid: 3 },
    ],
    {
      site: demoSite,
      user: demoSite.user('teacher'),
      fileUrl: String,
      language: 'en',
    },
  ) as CoreRatingInfo;
  // The template isn't rendered, so Angular doesn't call ngOnChanges; it is called by hand once
  // the inputs are set.
  const component = TestBed.createComponent(CoreRatingRateComponent).componentInstance;
  Object.assign(component, {
    ratingInfo,
    contextLevel: 'module',
    instanceId: 212,
    itemId,
    itemSetId: 3,
    courseId: 2,
    scaleId: 5,
    userId: 3,
  });
  component.ngOnChanges();
  // ngOnChanges doesn't wait for loadRating. The rating is undefined until that has read the
  // device, and then has a value even for an unrated item.
  await vi.waitFor(() => expect(component.rating).toBeDefined());
  return component;
}

test('keeps the last rating of an item until the site has it', async () => {
  const { demoSite } = await useSite();
  const saved: number[] = [];
  CoreEvents.on(CORE_RATING_SAVED, ({ itemSetId }) => saved.push(itemSetId));
  playConnection('none');
  // Without a connection the result is undefined, and the second rating replaces the first,
  // because both have the same key. The event still comes twice, hence [3, 3] with a single stored
  // row.
  expect([await rate(7, 2), await rate(7, 4)]).toEqual([undefined, undefined]);
  expect([saved, await stored()]).toEqual([[3, 3], [expect.objectContaining({ itemid: 7, rating: 4 })]]);
  // Set 0 means different things to the two methods: hasRatings takes it as not given and finds
  // the rating in discussion 3, while getRatings looks for rows whose set is 0.
  expect(await CoreRatingOffline.hasRatings('mod_forum', 'post', 'module', 212, 0)).toBe(true);
  expect(await CoreRatingOffline.getRatings('mod_forum', 'post', 'module', 212, 0)).toEqual([]);

  playConnection('wifi');
  demoSite.failNext('nope', { functionName: 'core_rating_add_rating' });
  await expect(rate(7, 5)).rejects.toMatchObject({ errorcode: 'nope' });
  // The refused 5 isn't stored, and the 4 that was waiting is gone too, so no later sync can send
  // it.
  expect(await stored()).toEqual([]);
  expect(await rate(7, CORE_RATING_UNSET_RATING)).toMatchObject({ aggregate: '', count: 0 });
});

test.each(['null', '[]', '{}'])('a rating to which something else answers %s still waits', async (answer) => {
  const { demoSite } = await useSite();
  demoSite.rubbish = answer;
  // Such an answer doesn't prove that the site has the rating, so it is treated as if there were
  // no connection: the result is undefined and the row stays.
  expect([await rate(7, 2), await stored()]).toEqual([undefined, [expect.objectContaining({ itemid: 7, rating: 2 })]]);
});

test('sends each set of items, and drops what the site refuses', async () => {
  const { demoSite } = await useSite();
  const synced: number[] = [];
  CoreEvents.on(CORE_RATING_SYNCED, ({ itemSetId }) => synced.push(itemSetId));
  playConnection('none');
  await rate(7, 2);
  // the scale doesn't have this value
  await rate(8, 9);
  await rate(9, 1, 4);
  // Nothing can be sent for either discussion, so the whole sync rejects and the three ratings
  // stay for the next attempt.
  await expect(CoreRatingSync.syncRatings('mod_forum', 'post')).rejects.toThrow();

  playConnection('wifi');
  const results = await CoreRatingSync.syncRatings('mod_forum', 'post', 'module', 212);
  // The refused post 8 counts as updated as well, because it doesn't wait any more. The ids are
  // sorted since the ratings of a set are sent side by side.
  expect(results.map(({ itemSet, updated, warnings }) => [itemSet.itemSetId, updated.sort(), warnings])).toEqual([
    [3, [7, 8], ['Invalid rating']],
    [4, [9], []],
  ]);
  expect([synced.sort(), await CoreRatingOffline.hasRatings('mod_forum', 'post')]).toEqual([[3, 4], false]);
  expect(await CoreRating.getItemRatings('module', 212, 'mod_forum', 'post', 7, 5)).toMatchObject([
    { userfullname: 'Tomás Ribeiro', rating: '2 / 5' },
  ]);
  // One request for each of the three ratings: the attempt without a connection sent none, and the
  // refused one wasn't repeated.
  expect(demoSite.received.filter(({ name }) => name === 'core_rating_add_rating').length).toBe(3);
});

test.each([
  ['the same', 3, 0],
  ['another', 1, 1],
])('what the site refuses is told, also when a rating in %s discussion does not arrive', async (_, id, times) => {
  const { demoSite } = await useSite();
  const synced = vi.fn();
  CoreEvents.on(CORE_RATING_SYNCED, synced);
  playConnection('none');
  await rate(7, 2, id);
  // the scale doesn't have this value
  await rate(8, 9);
  playConnection('wifi');
  demoSite.failNext('dmlwriteexception', { functionName: 'core_rating_add_rating' });
  // The failed request for post 7 doesn't make the sync reject, since post 8 was dealt with and
  // its warning would be lost otherwise.
  expect(await CoreRatingSync.syncRatings('mod_forum', 'post')).toMatchObject([
    { updated: [8], warnings: ['Invalid rating'] },
  ]);
  const waiting = await CoreRatingOffline.getRatings('mod_forum', 'post', 'module', 212, id);
  // The event comes for a set in which nothing waits any more. With post 7 in discussion 3 that
  // set isn't empty, so there is none; with post 7 in discussion 1, discussion 3 is empty and gets
  // one.
  expect([waiting, synced.mock.calls.length]).toEqual([[expect.objectContaining({ itemid: 7 })], times]);
});

test('the course tells of ratings whose activity was deleted', async () => {
  const { demoSite } = await useLoggedInSite('teacher', { schemas: [CORE_RATING_SCHEMA, ...COURSE_SCHEMAS] });
  playConnection('none');
  await rate(7, 2);
  playConnection('wifi');
  const { section } = demoSite.module(212);
  section.modules = section.modules.filter(({ id }) => id !== 212);
  // The result is empty although the rating was refused: its warning went to the course, and there
  // is no activity left to tell.
  expect(await CoreRatingSync.syncRatings('mod_forum', 'post')).toEqual([]);
  expect([await stored(), await CoreCourseSync.getSyncWarnings(2)]).toEqual([
    [],
    [expect.stringMatching(/Ratings “Bridges.*” .* no longer exists/)],
  ]);
});

test('a new rating counts, also while an older one is on its way', async () => {
  await useSite();
  playConnection('none');
  await rate(7, 2);
  playConnection('wifi');
  const service = TestBed.inject(CoreRatingProvider);
  // Bound before the spy is set, so the delayed call can still reach the real method.
  const send = service.addRatingOnline.bind(service);
  // Holds the older request back until line.resolve() is called, which makes the order of the two
  // ratings certain.
  const line = Promise.withResolvers<void>();
  const sending = vi
    .spyOn(service, 'addRatingOnline')
    .mockImplementationOnce((...older) => line.promise.then(() => send(...older)));
  const sync = CoreRatingSync.syncRatings('mod_forum', 'post');
  await vi.waitFor(() => expect(sending).toHaveBeenCalled());
  const newer = rate(7, 4);
  // The newer rating has removed the older row while the older request is still held back. Only
  // then may that request go on.
  await vi.waitFor(async () => expect(await stored()).toEqual([]));
  line.resolve();
  await Promise.all([sync, newer]);
  expect(await CoreRating.getItemRatings('module', 212, 'mod_forum', 'post', 7, 5)).toMatchObject([
    { rating: '4 / 5' },
  ]);
});

test('offers a numeric scale once, with the rating that waits', async () => {
  TestBed.configureTestingModule({ imports: [CoreRatingComponentsModule] });
  const { demoSite } = await useSite();
  playConnection('none');
  await rate(7, 3);
  for (const [itemId, rating] of [
    [7, 3],
    [8, CORE_RATING_UNSET_RATING],
  ]) {
    const component = await choose(demoSite, itemId);
    // A second run on the same scale object must not add the entry for no rating again. The list
    // stays at seven values: the unset one and 0 to 5.
    component.ngOnChanges();
    expect([component.rating, component.scale?.items?.map(({ value }) => value)]).toEqual([
      rating,
      [CORE_RATING_UNSET_RATING, 0, 1, 2, 3, 4, 5],
    ]);
  }
});

test('goes back to the last rating that the site has taken', async () => {
  TestBed.configureTestingModule({ imports: [CoreRatingComponentsModule] });
  const { demoSite } = await useSite();
  const component = await choose(demoSite, 7);
  await component.rate(4);
  demoSite.failNext('nope', { functionName: 'core_rating_add_rating' });
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  // The select changes to 2 at once. After the error loadRating finds nothing stored on the device
  // and falls back to item.rating, which the accepted rating set to 4.
  await component.rate(2);
  // rate() ends without waiting for loadRating, so the old value may come back a little later.
  await vi.waitFor(() => expect([component.rating, component.item?.rating]).toEqual([4, 4]));
  expect(showError).toHaveBeenCalledOnce();
});
