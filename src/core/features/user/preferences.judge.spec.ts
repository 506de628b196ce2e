/*
 * Checks with the judge helper that preferences set through CoreUser reach the demo site with the
 * value chosen last. Each name has a work of its own, and both the site's state and the
 * expectations are written as "name value", so that they can be compared as text.
 */
import { preferencesOf } from '../../../../demo-site/data/profiles';
import { judge } from '@/testing/judge';
import { CoreUserSyncCronHandler } from './services/handlers/sync-cron';
import { CoreUser } from './services/user';
import { USER_OFFLINE_SITE_SCHEMA } from './services/user/schema';

const NAMES = ['forum_discussionlistsortorder', 'forum_displaymode'];

judge('the site has the preferences that somebody has chosen last', {
  username: 'student',
  schemas: [USER_OFFLINE_SITE_SCHEMA],
  syncs: [CoreUserSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const { demoSite } = play;
    const works = NAMES.map((name) => ({ name, work: play.add() }));
    const describe = (name: string, value: string): string => `${name} ${value}`;
    return {
      onSite: () =>
        [...preferencesOf(demoSite, demoSite.user('student').id)].map(([name, value]) => describe(name, value)),
      acts: {
        async choose() {
          const { name, work } = play.pickFrom(works);
          const shown = await CoreUser.getUserPreference(name).catch(() => undefined);
          // Undefined means that reading failed, which proves nothing. Null means that there is no
          // value, so nothing is expected.
          if (shown !== undefined) play.expect(work, shown === null ? undefined : describe(name, shown));
          const value = String(play.pick(4) + 1);
          await play.save(work, describe(name, value), () => CoreUser.setUserPreference(name, value));
        },
      },
    };
  },
});
