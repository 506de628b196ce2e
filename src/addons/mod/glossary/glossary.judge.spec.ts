/*
 * Plays a user who adds, changes and deletes glossary entries, and compares the outcome with the
 * entries on a demo site. The set-up picks a glossary, makes the entries that are already there
 * known to the play, and returns the acts along with a way to read the site. The acts share two
 * helpers, one that opens an entry from the list and one that fills in and saves the form. Entries
 * are compared as one line of text, built the same way from the form, the page and the site.
 */
import { entryArea, glossariesOf } from '../../../../demo-site/data/glossary-entries';
import { wordsOf } from '@/core/classes/arrived';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { AddonModGlossaryEntriesSource, type AddonModGlossaryEntryItem } from './classes/entries-source';
import { AddonModGlossaryEditPage } from './pages/edit/edit';
import { AddonModGlossaryEntryPage } from './pages/entry/entry';
import { ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, ADDON_MOD_GLOSSARY_SCHEMA } from './services/database';
import { AddonModGlossary } from './services/glossary';
import { AddonModGlossarySyncCronHandler } from './services/handlers/sync-cron';

const COURSE = 90;
/** A glossary that takes each word only once, and one that takes all. */
const GLOSSARIES = [9322, 9323];

judge('the site has the entries of a glossary as they were saved last', {
  username: 'aino',
  schemas: [ADDON_MOD_GLOSSARY_SCHEMA, ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, CORE_RATING_SCHEMA],
  syncs: [AddonModGlossarySyncCronHandler],
  seeds: [1, 2, 3],
  async begin(play) {
    const cmId = play.pickFrom(GLOSSARIES);
    const { id: glossaryId } = await AddonModGlossary.getGlossary(COURSE, cmId);
    const { id: userId } = play.demoSite.user('aino');
    // A function and not a value, because the site changes during the play and has to be read anew
    // at each check.
    const entries = () =>
      glossariesOf(play.demoSite).entries.filter(
        ({ glossary, userid }) => glossary === glossaryId && userid === userId,
      );
    const onSite = (): string[] =>
      entries().map((entry) => {
        // The attachments are kept apart from the entry, in its file area; of a path such as
        // "a/b/x.txt" only "x.txt" is compared, as the form knows files by name.
        const files = play.demoSite.files.list(entryArea(entry, 'attachment'));
        return describe({ ...entry, files: files.map(({ path }) => path.split('/').at(-1)) });
      });
    for (const entry of onSite()) play.add(entry);

    /** Opens one of the user's entries in the list. */
    const open = async (): Promise<{ page: AddonModGlossaryEntryPage; work: PlayedWork; slug: string } | undefined> => {
      const list = new AddonModGlossaryEntriesSource(COURSE, cmId, '');
      const items: AddonModGlossaryEntryItem[] = [];
      // The list may fail to load. The items then stay empty, and the act ends without having done
      // anything.
      try {
        await list.loadGlossary();
        list.switchMode('letter_all');
        await list.load();
        items.push(...(list.getItems() ?? []).filter(({ userid }) => userid === userId));
      } catch (error) {
        play.log(`  no list: ${String(error)}`);
      }
      if (!items.length) return undefined;
      // The page expects the bare slug as its parameter: "entry/12" becomes "12".
      const slug = list.getItemPath(play.pickFrom(items)).replace('entry/', '');
      const page = play.open(AddonModGlossaryEntryPage, {}, { courseId: COURSE, cmId, entrySlug: slug });
      await page.ngOnInit();
      if (!page.entry) return undefined;
      // The page has the concept as HTML and the form as plain text, so "A &amp; B" has to become
      // "A & B" first. Without files the text ends in a space, which makes it a beginning of the
      // full text: "Crane A bird " fits "Crane A bird x.txt", but not "Crane A birdcage ".
      const text = describe({ ...page.entry, concept: CoreTextUtils.decodeHTML(page.entry.concept), files: [] });
      const work = play.existing.find(({ accepted }) => accepted.some((entry) => entry?.startsWith(text)));
      // until the next sync, the site may have an earlier version of what waits
      if (!work && onSite().some((entry) => entry.startsWith(text))) return undefined;
      return { page, slug, work: work ?? play.find(text) };
    };
    const write = async (work: PlayedWork, entrySlug?: string): Promise<boolean> => {
      const form = play.open(AddonModGlossaryEditPage, {}, { courseId: COURSE, cmId, entrySlug });
      const isDone = (): boolean => play.visited.includes('back');
      // Going back is the sign that the form is done. An earlier visit must not count, and the
      // form may go back while it starts, so this comes before ngOnInit.
      play.visited.length = 0;
      await form.ngOnInit();
      if (entrySlug && !isDone()) play.expect(work, describeForm(form), 'the form');
      // A save that doesn't leave the form is tried again with other content, three times at most.
      for (let attempt = 0; attempt < 3 && !isDone(); attempt++) {
        play.passTime(play.pickFrom([1, 7]));
        const isCommon = cmId === GLOSSARIES[1] && !play.pick(3); // people write the same again
        // A concept that is already there is often kept, so that a change may touch the definition
        // alone.
        if (!form.data.concept || !play.pick(3)) form.data.concept = isCommon ? 'Crane' : play.write();
        form.onDefinitionChange(`<p>${isCommon ? 'A bird' : play.write()}</p>`);
        if (isCommon) {
          form.data.attachments = []; // the list doesn't tell them apart by their files
        } else if (!play.pick(3)) {
          const file = await CoreFile.writeFile(`tmp/${play.write()}.txt`, 'x');
          // The slice starts at 0 or 1: it keeps the earlier files or drops the first of them,
          // before the new one is added.
          form.data.attachments = [...form.data.attachments.slice(play.pick(2)), file];
        }
        // The form is described before the save starts, so what is noted is what the user meant to
        // send, whatever the save does to the form.
        await play.save(work, describeForm(form), async () => {
          await form.save();
          return isDone();
        });
        if (!play.pick(2)) play.line = 'good';
      }
      play.close(form);
      return true;
    };

    return {
      onSite,
      /** The app may have ended before it heard of a change. */
      async afterCheck() {
        // What the app has stored is invalidated before it is read, for the list and then for each
        // entry, so that the next acts start from what the site has now.
        await AddonModGlossary.invalidateEntriesByLetter(glossaryId);
        await AddonModGlossary.getEntriesByLetter(glossaryId, { cmId });
        for (const { id } of entries()) {
          await AddonModGlossary.invalidateEntry(id);
          await AddonModGlossary.getEntry(id, { cmId });
        }
      },
      acts: {
        async add() {
          for (let count = 1 + play.pick(3); count; count--) await write(play.add());
        },
        async change() {
          // Nothing may have been opened; the empty object then leaves the three names undefined,
          // and the act returns false.
          const { page, work, slug } = (await open()) ?? {};
          return !!page?.canEdit && !!work && write(work, slug);
        },
        async delete() {
          const { page, work } = (await open()) ?? {};
          if (!page?.canDelete || !work) return false;
          play.visited.length = 0;
          // After a deletion no text is expected, hence the undefined.
          await play.save(work, undefined, async () => {
            await page.deleteEntry();
            return play.visited.includes('back');
          });
          return true;
        },
      },
    };
  },
});

const nameOf = (file: CoreFileEntry): string | undefined => CoreFile.getFileName(file);

const describeForm = ({ data: { attachments, ...entry } }: AddonModGlossaryEditPage): string =>
  describe({ ...entry, files: attachments.map(nameOf) });

/**
 * The names are sorted, so "b.txt" and "a.txt" give "a.txt,b.txt" in whatever order they were
 * attached. The sort changes the array it is given, so callers pass one made for this call.
 */
const describe = ({
  concept,
  definition,
  files,
}: {
  concept: string;
  definition: string;
  files: (string | undefined)[];
}): string => `${concept} ${wordsOf(definition)} ${files.sort().join()}`;
