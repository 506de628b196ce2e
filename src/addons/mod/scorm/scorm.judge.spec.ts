/*
 * Plays packages in random steps and gives `judge` what it needs to compare the values they saved
 * with those at the demo site. What a part saves goes from the data model in the frame through
 * `onResults` to the app, and waits in `held` until the app has taken it. `read` in the package
 * and `onSite` at the site put a part into the same form of text, so the two must change together.
 * A round opens the activity's page, plays some parts in the player and returns to the page.
 */
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { attemptsOf } from '../../../../demo-site/scorm/attempts';
import type { CoreIframePlay } from '@/core/components/iframe/iframe';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CorePackageResultsService } from '@/core/services/package-results';
import { CoreUtilsProvider } from '@/core/services/utils';
import type { Commit, ContentRuntime } from '@/device/content-frame/messages';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import type { AddonModScormDataModel12 } from './classes/data-model-12';
import './classes/frame-runtime';
import type { AddonModScormPlayStart } from './classes/frame-messages';
import { AddonModScormIndexComponent } from './components/index/index';
import { AddonModScormMode } from './constants';
import { AddonModScormPlayerPage } from './pages/player/player';
import { ADDON_MOD_SCORM_SCHEMA } from './services/database';
import { AddonModScormPrefetchHandler } from './services/handlers/prefetch';
import { AddonModScormSyncCronHandler } from './services/handlers/sync-cron';
import { Packages, PRACTICE } from './testing';

/** What the page around the packages holds until the app has it. */
const held = new Map<string, Commit>();
/** The window around the packages, which is not that of the app. */
const frame = globalThis as unknown as { contentRuntime: ContentRuntime; API: AddonModScormDataModel12 };

/** How much faster the app waits here for the last words of a package. */
const HURRY = 50;

judge('the site has what packages have saved last, in each attempt', {
  username: 'aino',
  schemas: [ADDON_MOD_SCORM_SCHEMA],
  syncs: [AddonModScormSyncCronHandler],
  seeds: [266, 302],
  // `held` belongs to the module and outlives a run, so it is emptied first, or results of an
  // earlier run would reach this one.
  async begin(play) {
    held.clear();
    const cmId = play.pickFrom([Packages.QUESTIONS, Packages.WALK, Packages.LEADS_ON]);
    const module = await CoreCourse.getModule(cmId, PRACTICE);
    await AddonModScormPrefetchHandler.download(module, PRACTICE);
    // The app and the frame share one window in this test, and `AddonModScormRuntime` puts its own
    // data model into `window.API`. The frame's one is therefore kept in this variable.
    let api = frame.API;
    /** What the parts have, by attempt and part. */
    const works = new Map<string, PlayedWork>();

    /** Shows a part as the page around it does. */
    const show = ({ start, onResults }: CoreIframePlay): AddonModScormPlayStart => {
      // A commit is noted before the app gets it, and dropped when the app's promise resolves. If
      // that rejects, the commit stays and is offered again with the next part or the next
      // `recover`.
      const tell = (commit: Commit, isLeft: boolean): void => {
        held.set(commit.id, commit);
        onResults(commit, isLeft).then(
          () => held.delete(commit.id),
          () => play.log('  the results stay with the package'),
        );
      };
      // Leftovers go to the app before the new part starts. They are marked as left, so the
      // runtime doesn't merge these older values into the user data of the player. Setting an id
      // that the map already has adds no entry, so the loop ends.
      held.forEach((commit) => tell(commit, true));
      // Undoes what the constructor of the app's runtime did to `window.API`, as the start needs
      // the frame's model in its place.
      frame.API = api;
      // The copy stands for the border between two windows. Without it, the frame would share the
      // `userData` object that the runtime changes in `keep`, and values could pass without a
      // commit.
      frame.contentRuntime.start(structuredClone(start), (results) =>
        tell({ id: crypto.randomUUID(), time: Date.now(), results }, false),
      );
      // Read again, in case the start has put another model there; the calls below have to reach
      // the current one.
      api = frame.API;
      return start as AddonModScormPlayStart;
    };
    const get = (name: string): string => api.LMSGetValue(`cmi.${name}`);
    /** All that a part has: each step is an interaction, and noted in the suspend data, too. */
    const read = (): string => {
      // Two steps "ab" and "cd" with a score of 40 give "ab,cd 40 incomplete ab,cd". If the number
      // of interactions differs from that of the steps, the last word is "?", which can't match
      // the site. A part without steps gives an empty string. Steps are counted by commas, so the
      // words of a step must not contain one.
      const steps = get('suspend_data');
      const count = steps ? steps.split(',').length : 0;
      const isComplete = Number(get('interactions._count')) === count;
      return steps && [steps, get('core.score.raw'), get('core.lesson_status'), isComplete ? steps : '?'].join(' ');
    };
    const takeStep = (): void => {
      const words = play.write();
      // The count is also the index of the next interaction: with two of them, 0 and 1, the new
      // one is number 2.
      const count = Number(get('interactions._count'));
      const set = (name: string, value: string | number): unknown => api.LMSSetValue(`cmi.${name}`, value);
      set(`interactions.${count}.student_response`, words);
      // `filter` drops the empty suspend data of a new part, so that the first step gets no comma
      // before it.
      set('suspend_data', [get('suspend_data'), words].filter(Boolean).join());
      set('core.score.raw', play.pick(100));
      set('core.lesson_status', play.pickFrom(['incomplete', 'incomplete', 'completed', 'passed']));
      // This is the exit that the runtime's `keep` looks for when it sets the entry to "resume"
      // for a later frame.
      set('core.exit', 'suspend');
    };
    const playPart = async (part: CoreIframePlay): Promise<void> => {
      const { attempt, scoId, mode } = show(part);
      const key = `attempt ${attempt} of ${scoId}`;
      // A part that is played again in the same attempt goes on with its earlier work, so it is
      // expected to open with what was saved last time.
      const work = works.get(key) ?? play.add();
      works.set(key, work);
      api.LMSInitialize('');
      play.log(`  ${key}, ${mode}`);
      // Comes before the first step, to check what the part was opened with. Nothing saved is
      // `undefined` rather than an empty string.
      play.expect(work, read() || undefined, key);
      for (let steps = mode === AddonModScormMode.NORMAL ? play.pick(4) : 0; steps; steps--) {
        takeStep();
        // `read` runs before the commit, so the expected text is known even if the commit fails.
        await play.save(work, read(), async () => api.LMSCommit(''));
        // Without this pause, the next step follows while earlier results may still be on their
        // way.
        if (play.pick(2)) await play.settle();
      }
      // Some parts are left without a finish, as when a learner just closes the player.
      if (play.pick(2)) api.LMSFinish('');
    };
    return {
      start() {
        CoreCourseModulePrefetchDelegate.registerHandler(AddonModScormPrefetchHandler);
        const results = TestBed.inject(CorePackageResultsService);
        // Bound before the spy replaces the method; afterwards `results.recover` is the mock,
        // which would call itself without end.
        const recover = results.recover.bind(results);
        vi.spyOn(results, 'recover').mockImplementation(async (source, ...rest) => {
          // Moves what the page around the package still holds into the app's store first, so that
          // the real `recover` finds it. A commit is dropped after it has been kept; if keeping
          // fails, it stays in `held` and the error goes to the caller.
          for (const commit of held.values()) await results.keep(source, commit).then(() => held.delete(commit.id));
          return recover(source, ...rest);
        });
        // A wait of 500 ms takes 10 ms. The order of waits of different lengths stays the same, as
        // they shrink by one factor.
        vi.spyOn(TestBed.inject(CoreUtilsProvider), 'wait').mockImplementation(
          (time) => new Promise((resolve) => setTimeout(resolve, time / HURRY)),
        );
      },
      // Leaves out parts without suspend data, in which no step has arrived.
      onSite: () =>
        attemptsOf(play.demoSite, play.demoSite.user('aino'), play.demoSite.module(cmId).module)
          .flatMap((attempt) => [...attempt.values()])
          .filter((values) => values.has('cmi.suspend_data'))
          .map((values) => {
            const steps: string[] = [];
            for (const [name, value] of values) {
              // The site names an interaction with an underscore, "interactions_2", where the
              // package writes "interactions.2". The index is still text when it is tested, so "0"
              // counts as found.
              const [, index] = /interactions_(\d+)\.student_response$/.exec(name) ?? [];
              // Placed by index, so the order of the values doesn't matter. A missing interaction
              // leaves a gap, "a,,c", which differs from the suspend data and thus shows.
              if (index) steps[Number(index)] = value;
            }
            // The same order as in `read`: steps, score, status, and the steps once more from the
            // interactions.
            const names = ['cmi.suspend_data', 'cmi.core.score.raw', 'cmi.core.lesson_status'];
            return [...names.map((name) => values.get(name)), steps.join()].join(' ');
          }),
      acts: {
        async play() {
          const index = play.open(AddonModScormIndexComponent, { module: { ...module }, courseId: PRACTICE });
          index.ngOnInit();
          await play.until(() => !index.showLoading, 'the package is shown');
          const { online, offline } = index.attempts ?? {};
          play.log(`  attempts ${String(online)} on the site, ${String(offline)} on the device`);
          // A round that can't enter the package, or whose `open` leads to no page, answers false.
          if (!index.canEnter) return false;
          index.startNewAttempt ||= index.canAskForNewAttempt && !play.pick(2);
          await index.open();
          if (!play.visited.length) return false;
          // The ids come first, so parameters of the navigation win where both have a name.
          const params = { cmId, courseId: PRACTICE, ...play.visitedParams };
          const player = play.open(AddonModScormPlayerPage, {}, params);
          await player.ngOnInit();
          for (let parts = 1 + play.pick(3); parts && player.play; parts--) {
            // Parts of another type have no calls to play; they are opened and left.
            if (player.currentSco?.scormtype === 'sco') await playPart(player.play);
            await play.settle();
            const others = player.toc.filter(({ launch, prereq }) => launch && prereq);
            // The last turn loads no further part. The frame leaves after the player has moved on,
            // so whatever leaving sets off meets a player that is already at another part.
            if (parts > 1 && others.length) await player.loadSco(play.pickFrom(others));
            frame.contentRuntime.leave();
          }
          play.close(player);
          // No real navigation takes place, so the hook that Ionic calls on returning to a page is
          // called by hand.
          index.ionViewDidEnter();
          await play.settle();
          await play.until(() => !index.showLoading, 'the package is shown again');
          play.close(index);
          return true;
        },
      },
    };
  },
});
