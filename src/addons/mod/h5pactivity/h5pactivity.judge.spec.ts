/*
 * Plays a user who works on one activity, and compares what the content reported with what the
 * demo site holds in the end. The steps open the real index component and pass it messages as the
 * content would, while `play` is told of each value that is to be saved. `onSite` then reads
 * states and attempts back as strings of the same form. Reports that were under way when the app
 * ended are handed in again at the next start.
 */
import { attemptsOf, h5pStates } from '../../../../demo-site/data/h5p-attempts';
import { CoreCourse } from '@/core/features/course/services/course';
import { CORE_H5P_SCHEMA } from '@/core/features/h5p/services/database';
import { CoreXAPIAgent } from '@/core/features/xapi/classes/agent';
import { CoreXAPIIRI } from '@/core/features/xapi/classes/iri';
import { CORE_XAPI_SCHEMA } from '@/core/features/xapi/services/database';
import { CorePackageResults } from '@/core/services/package-results';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { Commit } from '@/device/content-frame/messages';
import { judge } from '@/testing/judge';
import type { AddonModH5PActivityMessage } from './classes/messages';
import { AddonModH5PActivityIndexComponent } from './components/index/index';
import { ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT } from './constants';
import { ADDON_MOD_H5PACTIVITY_SCHEMA } from './services/database';
import { AddonModH5PActivitySyncCronHandler } from './services/handlers/sync-cron';

const COURSE = 90;
const CM = 9400;

judge('the site has each result of an interactive content once, and how far somebody was last', {
  username: 'aino',
  schemas: [CORE_XAPI_SCHEMA, CORE_H5P_SCHEMA, ADDON_MOD_H5PACTIVITY_SCHEMA],
  syncs: [AddonModH5PActivitySyncCronHandler],
  seeds: [95],
  async begin(play) {
    const { demoSite } = play;
    const module = await CoreCourse.getModule(CM, COURSE);
    const { id: userId } = demoSite.user('aino');
    const activityId = await CoreXAPIIRI.generate(CM, 'activity');
    const agent = CoreXAPIAgent.createFromSite(CoreSites.getRequiredCurrentSite()).getData();
    // One entry for the state, shared by all openings of the page: `goOn` replaces its value and
    // "begin anew" sets it to undefined. An attempt gets an entry of its own in `finish`, as
    // attempts add up.
    const state = play.add();
    let commits = 0;
    /** What the page around the content keeps until the app has it. */
    const said = new Set<Commit>();

    const open = async (): Promise<AddonModH5PActivityIndexComponent> => {
      const page = play.open(AddonModH5PActivityIndexComponent, {
        module: { ...module },
        courseId: COURSE,
        siteCanDownload: false, // then the content shows at once
      });
      // Set before the start, so that the wait below can't end on a value from before the loading.
      page.showLoading = true;
      page.ngOnInit();
      await play.until(() => !page.showLoading, 'the content is shown');
      if (page.playing) play.expect(state, page.contentState, 'the content');
      return page;
    };
    /** What the content tells the app. Ends when the device keeps it, as the person may leave at any moment. */
    const say = async (
      page: AddonModH5PActivityIndexComponent,
      message: Partial<AddonModH5PActivityMessage>,
    ): Promise<void> => {
      const about = { environment: 'kestroapp', context: 'h5p', component: ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT };
      const commit = { id: `${++commits}`, time: Date.now(), results: { ...about, ...message } };
      await CoreUtils.nextTick(); // nothing of this happens once the app has ended
      // From here until the deletion below, the page around the content still holds the commit. If
      // the app ends in between, `start` hands it in again under the same id, even if `onResults`
      // had already stored it. The site must still show the result once.
      said.add(commit);
      await page.onResults(commit, false);
      await CoreUtils.nextTick();
      said.delete(commit);
    };
    const goOn = async (page: AddonModH5PActivityIndexComponent): Promise<void> => {
      const words = play.write();
      // `onSite` takes the words out of this JSON again, so the key `h5p` must be the same in both
      // places.
      const stateData = JSON.stringify({ h5p: words });
      await play.save(state, words, () =>
        say(page, { action: 'xapi_post_state', activityId, agent, stateId: 'state', stateData }),
      );
    };
    const finish = async (page: AddonModH5PActivityIndexComponent): Promise<void> => {
      // Picks of 2 and 1 give a raw score of 2 and `PT10S`, noted as "2 of 3 after 10". `onSite`
      // builds the same string from the stored score and duration, so the wording must match
      // exactly.
      const [raw, seconds] = [play.pick(3), 10 * play.pick(3)];
      const result = { score: { raw, max: 3 }, completion: true, duration: `PT${seconds}S` };
      const statements = [{ actor: agent, object: { id: activityId }, result }];
      const saving = play.save(play.add(), `${raw} of 3 after ${seconds}`, () =>
        say(page, { action: 'xapi_post_statement', statements }),
      );
      // the next attempt begins at the same moment
      await Promise.all([saving, goOn(page)]);
    };

    const playContent =
      (...steps: ((page: AddonModH5PActivityIndexComponent) => Promise<void>)[]) =>
      async () => {
        const page = await open();
        // Without a playing content there is nobody to send messages, so no step is taken.
        if (!page.playing) return false;
        for (const step of steps) {
          play.passTime();
          await step(page);
          // Waiting is left to chance, so that a step also gets to follow one that hasn't settled.
          if (play.pick(2)) await play.settle();
        }
        play.close(page);
        return true;
      };
    return {
      async start() {
        // Goes in the order in which the commits were made, since a Set keeps it. They are
        // forgotten only after the last one is kept, so a failure leaves them for another start.
        for (const commit of said) await CorePackageResults.keep({ siteId: play.siteId, name: 'h5p' }, commit);
        said.clear();
      },
      onSite: () => [
        ...[...demoSite.state(h5pStates).values()].map(({ data }) => (JSON.parse(data) as { h5p: string }).h5p),
        ...attemptsOf(demoSite, demoSite.module(CM).course, demoSite.module(CM).module)
          .filter(({ userid }) => userid === userId)
          .map(({ rawscore, duration }) => `${rawscore} of 3 after ${duration}`),
      ],
      acts: {
        'go on': playContent(goOn, goOn),
        finish: playContent(goOn, finish),
        'finish twice': playContent(finish, finish),
        'begin anew': playContent((page) =>
          play
            .save(state, undefined, () =>
              say(page, { action: 'xapi_delete_state', activityId, agent, stateId: 'state' }),
            )
            .then(() => undefined),
        ),
      },
    };
  },
});
