/*
 * Plays a teacher who rates forum posts, glossary entries and database entries, and compares the
 * ratings on the page and on the site. begin gathers the items from the demo site and adds a work
 * for each. It returns onSite, which reads the present state of the site, and the act rate, which
 * is one round of opening an item, comparing its rating and giving another. States are compared as
 * texts, so both sides must be written by describe.
 */
import { databasesOf } from '../../demo-site/databases/databases';
import { glossariesOf } from '../../demo-site/data/glossary-entries';
import { forumsOf } from '../../demo-site/forums/discussions';
import { ratingOf } from '../../demo-site/functions/rating';
import { CoreRatingRateComponent } from '@/core/features/rating/components/rate/rate';
import { CORE_RATING_UNSET_RATING } from '@/core/features/rating/constants';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { AddonModDataOfflineDbSchema } from './mod/data/services/database';
import { AddonModData } from './mod/data/services/data';
import { AddonModDataSyncCronHandler } from './mod/data/services/handlers/sync-cron';
import { ADDON_MOD_FORUM_SCHEMA } from './mod/forum/services/database';
import { AddonModForum } from './mod/forum/services/forum';
import { AddonModForumSyncCronHandler } from './mod/forum/services/handlers/sync-cron';
import { ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, ADDON_MOD_GLOSSARY_SCHEMA } from './mod/glossary/services/database';
import { AddonModGlossary } from './mod/glossary/services/glossary';
import { AddonModGlossarySyncCronHandler } from './mod/glossary/services/handlers/sync-cron';

const COURSE = 90;

/** Something that can be rated. */
interface Rated {
  component: string;
  ratingarea: string;
  cmid: number;
  id: number;
  author: number;
  /**
   * Only forum posts have one, the discussion that they are in; for the others 0 is passed on as
   * itemSetId.
   */
  setId?: number;
  /** What its page reads. */
  read(): Promise<{ ratinginfo?: CoreRatingInfo }>;
}

judge('the site has the rating that was given last', {
  username: 'teacher',
  schemas: [
    CORE_RATING_SCHEMA,
    AddonModDataOfflineDbSchema,
    ADDON_MOD_FORUM_SCHEMA,
    ADDON_MOD_GLOSSARY_SCHEMA,
    ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA,
  ],
  syncs: [AddonModDataSyncCronHandler, AddonModForumSyncCronHandler, AddonModGlossarySyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const site = play.demoSite;
    const me = site.user('teacher').id;
    const { discussions, posts } = forumsOf(site);
    // 10_045 is the id of the forum itself, while 9045 below is that of its course module. The
    // glossary and the database have such pairs, too.
    const setIds = discussions.filter(({ forum }) => forum === 10_045).map(({ id }) => id);
    const all: Rated[] = [
      ...posts
        .filter(({ discussion }) => setIds.includes(discussion))
        .map(({ id, userid, discussion }) => ({
          ...{ component: 'mod_forum', ratingarea: 'post', cmid: 9045, id, author: userid, setId: discussion },
          read: () => AddonModForum.getDiscussionPosts(discussion, { cmId: 9045 }),
        })),
      ...glossariesOf(site)
        .entries.filter(({ glossary }) => glossary === 10_321)
        .map(({ id, userid }) => ({
          ...{ component: 'mod_glossary', ratingarea: 'entry', cmid: 9321, id, author: userid },
          read: () => AddonModGlossary.getEntry(id, { cmId: 9321 }),
        })),
      ...databasesOf(site)
        .entries.filter(({ dataid }) => dataid === 10_201)
        .map(({ id, userid }) => ({
          ...{ component: 'mod_data', ratingarea: 'entry', cmid: 9201, id, author: userid },
          read: async () => {
            // getEntry takes the id of the database, which is looked up by course and course
            // module first.
            const { id: dataId } = await AddonModData.getDatabase(COURSE, 9201);
            return AddonModData.getEntry(dataId, id, { cmId: 9201 });
          },
        })),
    ];
    // The default stands in for undefined, so a missing rating is written as the unset one. Post 7
    // with the rating 3 gives 'mod_forum 7: 3'.
    const describe = ({ component, id }: Rated, rating = CORE_RATING_UNSET_RATING): string =>
      `${component} ${id}: ${rating}`;
    const onSite = (item: Rated): string => describe(item, ratingOf(item, item.id, 'teacher', site));
    const works = new Map<Rated, PlayedWork>();
    // The teacher's own items are left out. The limit of twelve counts in the order of the list:
    // posts first, then glossary entries, then database entries.
    for (const item of all.filter(({ author }) => author !== me).slice(0, 12)) {
      works.set(item, play.add(onSite(item)));
      await item.read();
    }
    // A Map keeps the order of insertion, so onSite lists its texts in the order in which the
    // works were added.
    const items = [...works.keys()];

    return {
      onSite: () => items.map(onSite),
      acts: {
        async rate() {
          const item = play.pickFrom(items);
          const work = works.get(item)!;
          const { ratinginfo } = await item.read();
          const rate = play.open(CoreRatingRateComponent, {
            ratingInfo: ratinginfo,
            ...{ contextLevel: 'module', instanceId: item.cmid, itemId: item.id, itemSetId: item.setId ?? 0 },
            ...{ courseId: COURSE, aggregateMethod: 1, scaleId: ratinginfo!.scales![0].id, userId: item.author },
          });
          rate.ngOnChanges();
          // The rating and its scale may arrive after ngOnChanges has returned, so nothing is
          // compared or picked before this.
          await play.until(() => rate.rating !== undefined, 'the rating is shown');
          play.expect(work, describe(item, rate.rating), 'the page');
          // The rating shown now is left out, so that each round really changes something.
          const { value } = play.pickFrom(rate.scale!.items!.filter(({ value }) => value !== rate.rating));
          await play.save(work, describe(item, value), () => rate.rate(value));
          play.close(rate);
        },
      },
    };
  },
});
