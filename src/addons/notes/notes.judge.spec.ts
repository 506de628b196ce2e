/*
 * Plays a teacher who adds and deletes notes in one course over changing connections, and compares
 * what the list and the site have with what was saved. Each note is reduced to one line of text by
 * `describe`, so that saved work, the list and the site can be compared as strings. Notes that the
 * site had at the start are left out by their ids in `before`. The modal is replaced by a mock
 * that submits the shared `text`, which therefore has to be set before `page.addNote` runs.
 */
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { notes as siteNotes } from '../../../demo-site/data/notes';
import { ModalController } from '@/core/ionic';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import { AddonNotesAddComponent } from './components/add/add';
import { AddonNotesListPage } from './pages/list/list';
import { ADDON_NOTES_OFFLINE_SCHEMA } from './services/database';
import { AddonNotesSyncCronHandler } from './services/handlers/sync-cron';

const COURSE = 90;
const AINO = 17;

judge('the site has each note that was written once, and none that was deleted', {
  username: 'teacher',
  schemas: [ADDON_NOTES_OFFLINE_SCHEMA],
  syncs: [AddonNotesSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const { demoSite } = play;
    // The array is read again in `onSite` after the acts, so this relies on the site changing it
    // in place.
    const all = demoSite.state(siteNotes);
    const before = new Set(all.map(({ id }) => id));
    const click = new Event('click');
    /** What the person types next. */
    let text = '';

    const open = async () => {
      const params = { courseId: COURSE, userId: play.pickFrom([AINO, undefined]) };
      const page = play.open(AddonNotesListPage, {}, params);
      page.ngOnInit();
      await page.typeChanged(play.pickFrom(['personal', 'site', 'course']));
      await check(page);
      return page;
    };
    /** The list has what was saved last. */
    const check = async (page: AddonNotesListPage) => {
      await play.until(() => page.notesLoaded, 'the notes are listed');
      if (page.loadFailed) return;
      const shown = notesOn(page).map(({ content }) => content);
      for (const work of play.existing) {
        // A work is looked for only if all its accepted states belong on this page. Without a user
        // the prefix is "course note about ", which also fits "course note about 17: Was late". An
        // accepted `undefined`, meaning deleted, makes this false.
        const isListed = work.accepted.every((content) => content?.startsWith(describe(page.type, page.userId)));
        if (isListed)
          play.expect(
            work,
            shown.find((content) => work.accepted.includes(content)),
            'the list',
          );
      }
    };
    const notesOn = (page: AddonNotesListPage, areDeleted = false) =>
      page.notes
        .filter(({ id = 0, deleted = false }) => !before.has(id) && deleted === areDeleted)
        .map((note) => ({ note, content: describe(page.type, note.userid, CoreTextUtils.cleanTags(note.content)) }));

    return {
      start() {
        vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openModal').mockImplementation(async ({ componentProps }) => {
          const modal = play.open(AddonNotesAddComponent, { ...componentProps, text });
          const close = vi.spyOn(TestBed.inject(ModalController), 'dismiss').mockResolvedValue(true);
          await modal.addNote(click);
          play.close(modal);
          return close.mock.lastCall?.[0] as never;
        });
      },
      onSite: () =>
        all
          .filter(({ id }) => !before.has(id))
          .map((note) =>
            describe(note.publishstate, demoSite.user(note.about).id, CoreTextUtils.cleanTags(note.content)),
          ),
      acts: {
        async add() {
          const page = await open();
          // The fixed words come up repeatedly, so that equal notes occur, which must not be
          // mistaken for one another.
          text = play.pickFrom([play.write(), 'Was late']);
          const content = describe(page.type, page.userId ?? page.currentUserId, text);
          await play.save(play.add(), content, () => page.addNote(click));
          await check(page);
          play.close(page);
        },
        async delete() {
          const page = await open();
          const notes = notesOn(page);
          // There is nothing to delete on this page, so the act reports that it did not take
          // place.
          if (!notes.length) return false;
          const { note, content } = play.pickFrom(notes);
          const work = play.find(content);
          // More than one accepted state means that it is unclear what the site has, so taking
          // back is tried only when there is exactly one.
          const isOnDevice = play.line === 'none' && work.accepted.length === 1;
          await play.save(work, undefined, () => page.deleteNote(click, note));
          await check(page);
          const deleted = notesOn(page, true).find((other) => other.content === content);
          // with a line, the site may have deleted it already
          if (isOnDevice && deleted && play.pick(2)) {
            // Taking the deletion back makes the old content the expected state again.
            await play.save(work, content, () => page.undoDeleteNote(click, deleted.note));
            await check(page);
          }
          play.close(page);
          return true;
        },
      },
    };
  },
});

const describe = (type: string, userId: number | string = '', content = ''): string =>
  `${type} note about ${userId}${content && `: ${content}`}`;
