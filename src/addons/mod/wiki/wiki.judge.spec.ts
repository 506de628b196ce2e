/*
 * Plays one person's work in one of three wikis, through the real index component and edit page
 * against the demo site, and compares the pages there with what was saved. A page is followed as
 * one string, its title and then its words, so that markup and additions of the site don't matter.
 * The acts open the index screen, take the parameters it navigates with, and pass them to the
 * form. An act that isn't possible at the moment answers false.
 */
import { wikisOf } from '../../../../demo-site/data/wikis';
import { CoreCourse } from '@/core/features/course/services/course';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { AddonModWikiIndexComponent } from './components/index/index';
import { AddonModWikiEditPage } from './pages/edit/edit';
import { ADDON_MOD_WIKI_SCHEMA } from './services/database';
import { AddonModWikiSyncCronHandler } from './services/handlers/sync-cron';
import { AddonModWiki } from './services/wiki';

const COURSE = 90;
/** A wiki for all, one for each person, and an empty one. */
const WIKIS = [9335, 9336, 9339];

judge('the site has the pages of a wiki as they were saved last', {
  username: 'aino',
  schemas: [ADDON_MOD_WIKI_SCHEMA],
  syncs: [AddonModWikiSyncCronHandler],
  seeds: [1, 2, 3],
  async begin(play) {
    const cmId = play.pickFrom(WIKIS);
    const module = await CoreCourse.getModule(cmId, COURSE);
    const { id: userId } = play.demoSite.user('aino');
    // Counts the pages that belong to nobody in particular, with user 0, and the person's own.
    // Those of other people in the wiki are left out.
    const pages = () =>
      wikisOf(play.demoSite).pages.filter(
        ({ subwiki: { wikiid, userid } }) => wikiid === module.instance && [0, userId].includes(userid),
      );
    const onSite = (): string[] => pages().map(({ title, content }) => textOf(title, content));
    // Pages that are there from the start are registered too, so that they are expected to stay
    // and can be found when they are changed.
    for (const page of onSite()) play.add(page);

    const open = async (page = {}): Promise<AddonModWikiIndexComponent> => {
      // The module is copied, so that a screen that sets its properties doesn't affect the next
      // one.
      const screen = play.open(AddonModWikiIndexComponent, { module: { ...module }, courseId: COURSE, ...page });
      await screen.ngOnInit();
      return screen;
    };
    /** Opens one of the pages in the list. */
    const read = async (): Promise<{ screen: AddonModWikiIndexComponent; work: PlayedWork } | undefined> => {
      const { subwikiPages = [], actions, currentPageObj } = await open();
      if (!subwikiPages.length) return undefined;
      const page = play.pickFrom(subwikiPages);
      await actions.goToPage(page);
      // Without a navigation, the chosen page should be the one already on the screen. If the
      // title differs, nothing was opened and there is no page to work on.
      if (!play.visited.length && page.title !== currentPageObj?.title) return undefined;
      const screen = await open(play.visited.length ? play.visitedParams : {});
      if (!screen.currentPageObj) return undefined;
      return { screen, work: play.find(textOf(page.title, screen.pageContent)) };
    };
    /** @param change Makes the new text of the page from that in the form. */
    const write = async (
      work: PlayedWork,
      params: Record<string, unknown>,
      change: (form: AddonModWikiEditPage) => string,
    ): Promise<boolean> => {
      const form = play.open(AddonModWikiEditPage, {}, { courseId: COURSE, cmId, ...params });
      const isDone = (): boolean => play.visited.includes('back');
      // Emptied before the form starts, so that a "back" from earlier doesn't pass for a
      // successful save.
      play.visited.length = 0;
      await form.ngOnInit();
      // Tries up to three times, with a new text each time, and stops as soon as the form has gone
      // back.
      for (let attempt = 0; attempt < 3 && !isDone(); attempt++) {
        play.passTime();
        await play.save(work, change(form), async () => {
          await form.save();
          return isDone();
        });
        if (!play.pick(2)) play.line = 'good';
      }
      play.close(form);
      // The act counts as done even if no try succeeded, since a failed save is part of the play.
      return true;
    };
    const writeAll = ({ pageForm: { controls, value } }: AddonModWikiEditPage): string => {
      // The headings give the page sections, which the act that changes a section needs later.
      // `value` was taken before this line, so a new title has to be set before this function is
      // called.
      controls.text.setValue(`<h3>${play.write()}</h3><p>${play.write()}</p><h3>${play.write()}</h3>`);
      return textOf(value.title, controls.text.value);
    };

    return {
      onSite,
      /** The app may have ended before it heard of a change. */
      async afterCheck() {
        // Invalidates each page and reads it again, so that later acts begin with the text that
        // the site has now.
        for (const { id } of pages()) {
          await AddonModWiki.invalidatePage(id);
          await AddonModWiki.getPageContents(id, { cmId });
        }
      },
      acts: {
        async 'write a new page'() {
          const { actions, canEdit } = await open();
          if (!canEdit) return false;
          await actions.goToNewPage();
          const { pageTitle } = play.visitedParams; // of the first page
          // Skips the act if a known page has this title already. The space ends the title, so
          // "Home" doesn't match "Homepage abc".
          if (play.existing.some(({ accepted }) => accepted.some((page) => page?.startsWith(`${pageTitle} `))))
            return false;
          return write(play.add(), play.visitedParams, (form) => {
            // Some new pages have a fixed title, which then stays as the form has it.
            if (form.canEditTitle) form.pageForm.controls.title.setValue(play.write());
            return writeAll(form);
          });
        },
        async 'follow a link to a missing page'() {
          const { currentSubwiki, canEdit } = await open();
          if (!canEdit || !currentSubwiki || currentSubwiki.id < 0) return false;
          const { id: subwikiId, wikiid: wikiId } = currentSubwiki;
          // The title is freshly made up, and the form is opened without a page id, so it begins a
          // new page.
          return write(play.add(), { subwikiId, wikiId, pageTitle: play.write() }, writeAll);
        },
        async 'change a page'() {
          const { screen, work } = (await read()) ?? {};
          if (!screen || !work) return false;
          await screen.actions.goToEditPage();
          return write(work, play.visitedParams, writeAll);
        },
        async 'change a section'() {
          const { screen, work } = (await read()) ?? {};
          // The names of the sections are taken from the edit links in the shown HTML.
          const sections = [...(screen?.pageContent ?? '').matchAll(/section=([^"]+)">/g)];
          // after a change that has failed, the screen may show an older text than the form
          if (!screen || !sections.length || work?.accepted.length !== 1) return false;
          // Spaces are written as plus signs in the link: "My+part" stands for the section "My
          // part".
          const section = play.pickFrom(sections)[1].replaceAll('+', ' ');
          const before = textOf(screen.pageTitle, screen.pageContent);
          let old: string | undefined;
          return write(work, { pageId: screen.currentPage, section }, ({ contentControl }) => {
            // Kept from the first try only. `before` holds the original words, and on a second try
            // the form already holds the new ones, which wouldn't be found in it.
            old ??= wordsOf(contentControl.value);
            // The heading keeps its name, so the section can still be found under it afterwards.
            contentControl.setValue(`<h3>${section}</h3><p>${play.write()}</p>`);
            // The expected page is the old one with just this part exchanged: "Home abXcd" with
            // "X" changed to "XY" gives "Home abXYcd".
            return before.replace(old, wordsOf(contentControl.value));
          });
        },
      },
    };
  },
});

/**
 * "Home" with `<p>a b</p>` gives "Home ab". The space between title and words is what the check
 * for taken titles looks for.
 */
const textOf = (title = '', html?: string | null): string => `${title} ${wordsOf(html)}`;

/** The words of a page, without what the site adds to them. */
function wordsOf(html?: string | null): string {
  // Parsing also decodes entities, and missing HTML gives an empty body and thus no words.
  const { body } = new DOMParser().parseFromString(html ?? '', 'text/html');
  body.querySelectorAll('.wiki-toc, .wiki_edit_section').forEach((addition) => addition.remove());
  // White space and square brackets are dropped, so "[a] b" and "ab" compare as equal.
  return body.textContent.replace(/[\s[\]]/g, '');
}
