/*
 * Plays a person editing three shared titles in the app while somebody else writes to the same
 * pages straight on the demo site. A wrapper around the site's `run` compares the pages before and
 * after each call, and fails the play when an unseen text of others disappears without a warning.
 * Saved texts are collected too, and each must later have turned up on the site or among the
 * refused work.
 */
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { addPage, wikisOf } from '../../../../demo-site/data/wikis';
import { wordsOf } from '@/core/classes/arrived';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreRefusedWorkProvider } from '@/core/services/refused-work';
import { judge } from '@/testing/judge';
import { AddonModWikiEditPage } from './pages/edit/edit';
import { ADDON_MOD_WIKI_SCHEMA } from './services/database';
import { AddonModWikiSyncCronHandler } from './services/handlers/sync-cron';

const COURSE = 90;
const WIKI = 9335;
const TITLES = ['Alpha', 'Beta', 'Gamma'];
/** Longer than a page is locked for others, in seconds. */
const LONG = 200;

judge('nobody replaces what somebody else has written in a wiki without knowing it, and no text is lost', {
  username: 'aino',
  schemas: [ADDON_MOD_WIKI_SCHEMA],
  syncs: [AddonModWikiSyncCronHandler],
  seeds: [8, 11],
  async begin(play) {
    const { demoSite } = play;
    const { instance: wikiId } = await CoreCourse.getModule(WIKI, COURSE);
    const { pages, subwikis } = wikisOf(demoSite);
    const subwiki = subwikis.find(({ wikiid }) => wikiid === wikiId)!;
    const find = (title: string) => pages.find((page) => page.subwiki === subwiki && page.title === title);
    /** What others have written, and this person has neither seen nor heard of. */
    const unknown = new Set<string>();
    // Set by the latest question: true when it was about somebody else's change. Such a question
    // gets a yes or a no by pick, and any other a yes.
    let isTold = false;
    play.answer = (question) => {
      isTold = question.includes('Somebody else');
      return !isTold || !play.pick(2);
    };
    const saved = new Set<string>();
    const found = new Set<string>();

    const run = demoSite.run.bind(demoSite);
    // `run` is bound to the site before it is replaced, so that the wrapper can still call it.
    demoSite.run = (name, ...call) => {
      // Taken before the call, since the call may overwrite these texts.
      const before = TITLES.map((title) => wordsOf(find(title)?.content));
      const answer = run(name, ...call);
      pages.forEach(({ content }) => found.add(wordsOf(content)));
      // A text is gone when no page has it any more, so one that merely moved to another page
      // doesn't count. It is then forgotten, to be reported once at most.
      for (const words of before)
        if (unknown.has(words) && !pages.some(({ content }) => wordsOf(content) === words)) {
          if (!isTold) play.fail(`replaces "${words}"`);
          unknown.delete(words);
        }
      return answer;
    };
    const writeElsewhere = async (): Promise<void> => {
      // Lets the lock of a form that is still open run out before the other person writes.
      play.passTime(LONG);
      const title = play.pickFrom(TITLES);
      const page = find(title) ?? addPage(demoSite, subwiki, title, '');
      // Here the other person replaces the text, so it is no longer one that the app must spare.
      unknown.delete(page.content);
      // The page is changed directly and not through `run`, so its version has to be raised by
      // hand for the change to be noticeable.
      Object.assign(page, { content: wordsOf(play.write()), version: page.version + 1 });
      unknown.add(page.content);
      play.log(`  somebody else writes "${page.content}" on ${title}`);
    };
    return {
      start() {
        const refusedWork = TestBed.inject(CoreRefusedWorkProvider);
        // Texts put aside as refused work still exist for the user, so they count as found.
        vi.spyOn(refusedWork, 'keep').mockImplementation(async (_, texts) =>
          texts.forEach((text) => found.add(wordsOf(String(text)))),
        );
        // that somebody else was faster with a title, and that this person's page has another one now
        vi.spyOn(refusedWork, 'showWarnings').mockImplementation(async (warnings) => play.log(`  told: ${warnings}`));
      },
      onSite: () => [],
      afterCheck() {
        for (const text of saved) if (!found.has(text)) play.fail(`"${text}" is lost`);
        saved.clear();
      },
      acts: {
        async write() {
          const pageTitle = play.pickFrom(TITLES);
          // Either opens the page by its id or gives only its title, as for a new page, even
          // though the title may be taken.
          const page = play.pick(2) ? { pageId: find(pageTitle)?.id } : {};
          const params = { courseId: COURSE, cmId: WIKI, subwikiId: subwiki.id, wikiId, pageTitle, ...page };
          const form = play.open(AddonModWikiEditPage, {}, params);
          await form.ngOnInit();
          const begun = wordsOf(form.contentControl.value);
          // The form has shown this text, so replacing it is no longer done unknowingly.
          unknown.delete(begun);
          if (!play.pick(2)) await writeElsewhere();
          for (let tries = 0; tries < 3 && !play.visited.includes('back'); tries++) {
            const text = play.write();
            form.contentControl.setValue(text);
            // An answer given during an earlier try must not excuse this one.
            isTold = false;
            // if the app ends now, either text may be left
            const isReplaced = saved.delete(begun);
            const isSaved = await play.save({ accepted: [begun] }, text, async () => {
              await form.save();
              return play.visited.includes('back');
            });
            // After a failed save the text from the beginning is expected again, provided it was
            // being watched before.
            if (isSaved) saved.add(wordsOf(text));
            else if (isReplaced) saved.add(begun);
            if (!play.pick(2)) play.line = 'good';
          }
          play.close(form);
        },
        'somebody else writes': writeElsewhere,
      },
    };
  },
});
