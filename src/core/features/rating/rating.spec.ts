import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { type RatedActivity, ratingInfoOf } from '../../../../demo-site/functions/rating';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreRatingComponentsModule } from './components/components.module';
import { CoreRatingRateComponent } from './components/rate/rate';
import { CORE_RATING_SAVED, CORE_RATING_SYNCED, CORE_RATING_UNSET_RATING } from './constants';
import { CORE_RATING_SCHEMA } from './services/database';
import { CoreRating } from './services/rating';
import { CoreRatingOffline } from './services/rating-offline';
import { CoreRatingSync } from './services/rating-sync';
import type { CoreRatingInfo } from './types';

const useSite = () => useLoggedInSite('teacher', { schemas: [CORE_RATING_SCHEMA] });

/** Rates a post of a discussion. */
const rate = (postId: number, rating: number, discussionId = 3) =>
  CoreRating.addRating('mod_forum', 'post', 'module', 212, postId, discussionId, 2, 5, rating, 3, 1);
const stored = () => CoreRatingOffline.getRatings('mod_forum', 'post', 'module', 212, 3);

test('keeps the last rating of an item until the site has it', async () => {
  const { demoSite } = await useSite();
  const saved: number[] = [];
  CoreEvents.on(CORE_RATING_SAVED, ({ itemSetId }) => saved.push(itemSetId));
  playConnection('none');
  expect([await rate(7, 2), await rate(7, 4)]).toEqual([undefined, undefined]);
  expect([saved, await stored()]).toEqual([[3, 3], [expect.objectContaining({ itemid: 7, rating: 4 })]]);
  expect(await CoreRatingOffline.hasRatings('mod_forum', 'post', 'module', 212, 0)).toBe(true);
  expect(await CoreRatingOffline.getRatings('mod_forum', 'post', 'module', 212, 0)).toEqual([]);

  playConnection('wifi');
  demoSite.failNext('nope', { functionName: 'core_rating_add_rating' });
  await expect(rate(7, 5)).rejects.toMatchObject({ errorcode: 'nope' });
  expect(await stored()).toEqual([]);
  expect(await rate(7, CORE_RATING_UNSET_RATING)).toMatchObject({ aggregate: '', count: 0 });
});

test('sends each set of items, and drops what the site refuses', async () => {
  const { demoSite } = await useSite();
  const synced: number[] = [];
  CoreEvents.on(CORE_RATING_SYNCED, ({ itemSetId }) => synced.push(itemSetId));
  playConnection('none');
  await rate(7, 2);
  await rate(8, 9); // more than the scale has
  await rate(9, 1, 4);
  await expect(CoreRatingSync.syncRatings('mod_forum', 'post')).rejects.toThrow();

  playConnection('wifi');
  const results = await CoreRatingSync.syncRatings('mod_forum', 'post', 'module', 212);
  expect(results.map(({ itemSet, updated, warnings }) => [itemSet.itemSetId, updated.sort(), warnings])).toEqual([[3, [7, 8], ['Invalid rating']], [4, [9], []]]);
  expect([synced.sort(), await CoreRatingOffline.hasRatings('mod_forum', 'post')]).toEqual([[3, 4], false]);
  expect(await CoreRating.getItemRatings('module', 212, 'mod_forum', 'post', 7, 5)).toMatchObject([{ userfullname: 'Tomás Ribeiro', rating: '2 / 5' }]);
  expect(demoSite.received.filter(({ name }) => name === 'core_rating_add_rating').length).toBe(3);
});

test('offers a numeric scale once, with the rating that waits', async () => {
  TestBed.configureTestingModule({ imports: [CoreRatingComponentsModule] });
  const { demoSite } = await useSite();
  playConnection('none');
  await rate(7, 3);
  const activity: RatedActivity = { cmid: 212, component: 'mod_forum', ratingarea: 'post', assessed: 1, scale: 5 };
  const info = ratingInfoOf(activity, [{ id: 7, userid: 3 }, { id: 8, userid: 3 }], {
    site: demoSite, user: demoSite.user('teacher'), fileUrl: String, language: 'en',
  }) as CoreRatingInfo;
  for (const [itemId, rating] of [[7, 3], [8, CORE_RATING_UNSET_RATING]]) {
    const fixture = TestBed.createComponent(CoreRatingRateComponent);
    const component = fixture.componentInstance;
    Object.assign(component, { ratingInfo: info, contextLevel: 'module', instanceId: 212, itemId, itemSetId: 3, courseId: 2, scaleId: 5, userId: 3 });
    component.ngOnChanges();
    await vi.waitFor(() => expect(component.rating).toBe(rating));
    expect(component.scale?.items?.map(({ value }) => value)).toEqual([CORE_RATING_UNSET_RATING, 0, 1, 2, 3, 4, 5]);
  }
});
