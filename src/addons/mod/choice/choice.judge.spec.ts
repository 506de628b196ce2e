/*
 * Plays random acts on a choice and checks that the page and the demo site end up with the answer
 * given last. A run picks one choice, starts from what the site already holds for the user, and
 * then answers or deletes through the real page component. Answers are compared as text, with
 * sorted ids joined by commas, where an empty text means no answer. An act returns false when the
 * choice does not allow it at that moment.
 */
import { answersOf } from '../../../../demo-site/data/choices';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { judge } from '@/testing/judge';
import { AddonModChoiceIndexComponent } from './components/index/index';
import { ADDON_MOD_CHOICE_SCHEMA } from './services/database';
import { AddonModChoicePrefetchHandler } from './services/handlers/prefetch';
import { AddonModChoiceSyncCronHandler } from './services/handlers/sync-cron';

const COURSE = 90;
/** Choices of one option, of several, and of which an answer can't be changed. */
const CHOICES = [9240, 9241, 9243];

judge('the site has the answer to a choice that was given last', {
  username: 'aino',
  schemas: [ADDON_MOD_CHOICE_SCHEMA],
  syncs: [AddonModChoiceSyncCronHandler],
  seeds: [1, 2, 3],
  async begin(play) {
    const cmId = play.pickFrom(CHOICES);
    const module = await CoreCourse.getModule(cmId, COURSE);
    const onSite = (): string =>
      [...(answersOf(play.demoSite, play.demoSite.module(cmId).module).get('aino') ?? [])].sort().join();
    const answer = play.add(onSite());

    const open = async () => {
      const page = play.open(AddonModChoiceIndexComponent, { module: { ...module }, courseId: COURSE });
      // Set before ngOnInit, so that the wait below can't end before loading has begun.
      page.showLoading = true;
      page.ngOnInit();
      await play.until(() => !page.showLoading, 'the choice is shown');
      // When loading has failed there may be no choice on the page, and so nothing to compare.
      if (page.choice) play.expect(answer, answerOn(page));
      return page;
    };
    return {
      start: () => CoreCourseModulePrefetchDelegate.registerHandler(AddonModChoicePrefetchHandler),
      onSite: () => [onSite()],
      acts: {
        async answer() {
          const page = await open();
          const options = page.options.filter(({ disabled }) => !disabled);
          if (!page.canEdit || !options.length) return false;
          const chosen = play.pickFrom(options);
          page.selectedOption.id = chosen.id;
          // Both ways of choosing are filled in, since the page reads selectedOption for a single
          // answer and the checked options for several. The other options are ticked at random.
          for (const option of options) option.checked = option === chosen || !play.pick(3);
          const wanted = answerOn(page);
          if (!play.pick(3)) {
            await page.doRefresh(); // as when an older answer is sent at that moment
            // The refresh may reveal that the choice can't be answered any more, and then the act
            // doesn't count.
            if (!page.canEdit) return false;
            if (answerOn(page) !== wanted) play.fail(`${answerOn(page)} is chosen in place of ${wanted}`);
          }
          await play.save(answer, answerOn(page), () => page.save());
          if (page.choice) play.expect(answer, answerOn(page), 'the page after saving');
          play.close(page);
          return true;
        },
        async delete() {
          const page = await open();
          if (!page.canDelete) return false;
          await play.save(answer, '', () => page.delete());
          play.close(page);
          return true;
        },
      },
    };
  },
});

function answerOn({ choice, options, selectedOption }: AddonModChoiceIndexComponent): string {
  const chosen = choice?.allowmultiple
    ? options.filter(({ checked }) => checked).map(({ id }) => id)
    : [selectedOption.id];
  // Drops the -1 that stands for no selection. Sorting as text, as onSite does, makes the order of
  // choosing irrelevant: 92402 and 92400 give "92400,92402".
  return chosen
    .filter((id) => id > 0)
    .sort()
    .join();
}
