/*
 * Plays random work of a teacher on a database and describes what the site should have afterwards.
 * Each entry is reduced to one string, made of its texts and files followed by its approval.
 * `onSite` builds these strings from the demo site, and the acts pass the strings they expect to
 * `play.save` together with the call that should bring them about. The acts use the app's own
 * list, menu and edit page, so `find` must first match a shown entry to the work recorded for it.
 */
import type { Type } from '@angular/core';
import { contentFiles, databasesOf } from '../../../../demo-site/databases/databases';
import { wordsOf } from '@/core/classes/arrived';
import { CoreCourse } from '@/core/features/course/services/course';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreFile } from '@/core/services/file';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import type { AddonModDataFieldPluginBaseComponent } from './classes/base-field-plugin-component';
import { controlName } from './classes/control-name';
import { AddonModDataActionComponent } from './components/action/action';
import { AddonModDataIndexComponent } from './components/index/index';
import { AddonModDataRenderMode } from './constants';
import { AddonModDataFieldFileComponent } from './fields/file/component/file';
import { AddonModDataEditPage } from './pages/edit/edit';
import { AddonModData } from './services/data';
import { AddonModDataFieldsDelegate } from './services/data-fields-delegate';
import { AddonModDataOfflineDbSchema } from './services/database';
import { AddonModDataSyncCronHandler } from './services/handlers/sync-cron';
import type { AddonModDataContents, AddonModDataEntryRecord } from './types';

const COURSE = 90;
/** A database with all types of fields, and one whose entries are approved. */
const DATABASES = [9200, 9201];
/**
 * Indexed with Number(approved), so false gives the first text and true the second.
 */
const APPROVAL = ['not approved', 'approved'];

judge('the site has the entries of a database as they were saved last', {
  username: 'teacher',
  schemas: [AddonModDataOfflineDbSchema, CORE_RATING_SCHEMA],
  syncs: [AddonModDataSyncCronHandler],
  seeds: [1, 2, 3],
  async begin(play) {
    const cmId = play.pickFrom(DATABASES);
    const module = await CoreCourse.getModule(cmId, COURSE);
    const { id: dataId } = await AddonModData.getDatabase(COURSE, cmId);
    const fields = await AddonModData.getFields(dataId);
    // A function, because the entries of the site change during the play and must be read anew
    // each time.
    const entries = () => databasesOf(play.demoSite).entries.filter(({ dataid }) => dataid === dataId);

    /** The texts and files of an entry. */
    const describe = (contents: AddonModDataContents): string =>
      fields
        .filter(({ type }) => ['text', 'textarea', 'file'].includes(type))
        .map(({ id }) => `${wordsOf(contents[id]?.content)} | `)
        .join('');
    /** The list may show an older file until the site has told the address of the new one. */
    const find = ({ id, contents, approved }: AddonModDataEntryRecord): PlayedWork => {
      // Keeps the first two parts and drops the file: 'Crane | Reed | a.txt | ' becomes 'Crane |
      // Reed'.
      const texts = describe(contents).split(' | ').slice(0, 2).join(' | ');
      const work = play.existing.find(({ accepted }) => accepted.some((entry) => entry?.startsWith(texts)));
      if (!work) return play.find(texts);
      // until the site has an entry, nobody knows whether it is approved
      if (id > 0 && !work.accepted.some((entry) => entry?.endsWith(` | ${APPROVAL[Number(approved)]}`)))
        play.fail(`shows "${texts}" as ${APPROVAL[Number(approved)]}`);
      return work;
    };
    const onSite = (): string[] =>
      entries().map(({ contents, approved }) => {
        const files = [...contents.values()].flatMap((content) => play.demoSite.files.list(contentFiles(content)));
        // The files written below contain a single 'x', so any other size means that the content
        // is not what was saved. The note added to the text then keeps it from equalling an
        // expected one.
        const isReplaced = files.some(({ path, content }) => /words\d+\.txt$/.test(path) && content.size !== 1);
        const text = describe(Object.fromEntries(contents)) + APPROVAL[Number(approved)];
        return isReplaced ? `${text}, with something else in its file` : text;
      });
    // Entries that the site has from the start are recorded too, so that the acts can find and
    // change them.
    for (const entry of onSite()) play.add(entry);

    const open = async (): Promise<AddonModDataIndexComponent> => {
      // The module is copied so that properties the list sets on it don't reach the next list.
      const list = play.open(AddonModDataIndexComponent, { module: { ...module }, courseId: COURSE });
      // Set before the start, or the wait below could end before loading has begun.
      list.showLoading = true;
      list.ngOnInit();
      await play.until(() => !list.showLoading, 'the entries are shown');
      return list;
    };
    /** Opens the menu of one of the entries. */
    const choose = async (isDeleted = false): Promise<AddonModDataActionComponent | undefined> => {
      const { entries: shown, database, access } = await open();
      // A missing `deleted` counts as false.
      const found = shown.filter(({ deleted = false }) => deleted === isDeleted);
      if (!found.length) return undefined;
      const entry = play.pickFrom(found);
      const mode = AddonModDataRenderMode.LIST;
      return play.open(AddonModDataActionComponent, { entry, database, access, mode });
    };
    // Fills in and saves the form of a new entry, or of an existing one if there is an id. The
    // result is false if the page has no entry or template data, and true once saving was tried,
    // even if no attempt succeeded.
    const write = async (work: PlayedWork, entryId?: number): Promise<boolean> => {
      const page = play.open(AddonModDataEditPage, {}, { courseId: COURSE, cmId, entryId });
      const isDone = (): boolean => play.visited.includes('back');
      // A 'back' left over from an earlier page would make this one look saved before it was.
      play.visited.length = 0;
      await page.ngOnInit();
      const { entry, database, templateData, editForm: form } = page;
      if (!entry || !templateData) {
        play.close(page);
        return false;
      }
      // Compares only the beginning, because the accepted strings end with the approval, which the
      // form doesn't have.
      if (entryId && !work.accepted.some((one) => one?.startsWith(describe(entry.contents))))
        play.fail(`the form has "${describe(entry.contents)}"`);
      // if the app ended while somebody approved it, it may be approved or not, and the text doesn't change that
      const known = new Set(work.accepted.flatMap((one) => one?.split(' | ').at(-1) ?? []));
      // The part after the last separator is the approval, so 'Crane | Reed |  | approved' gives
      // 'approved'. If none is known, as for a new entry, 'approved' is expected.
      const approvals = known.size ? [...known] : APPROVAL.slice(1);
      const inputs: AddonModDataFieldPluginBaseComponent[] = [];
      for (const field of Object.values(templateData.fields)) {
        const type = field && (await AddonModDataFieldsDelegate.getComponentForField(field));
        const value = field && templateData.contents?.[field.id];
        const properties = { mode: AddonModDataRenderMode.EDIT, field, value, database, form };
        const input = play.open(type as Type<AddonModDataFieldPluginBaseComponent>, properties);
        // Subscribed before `ngOnInit`, as content emitted during the start would otherwise be
        // missed.
        input.onFieldInit.subscribe((content) => templateData.onFieldInit?.(content));
        input.ngOnInit();
        inputs.push(input);
      }
      // A save may fail, so the form stays open for up to three attempts with new content, until
      // the page has gone back.
      for (let attempt = 0; attempt < 3 && !isDone(); attempt++) {
        play.passTime(play.pickFrom([1, 7]));
        const isCommon = cmId === DATABASES[0] && !play.pick(3); // people write the same again
        const written: AddonModDataContents = {};
        for (const input of inputs) {
          const { id, type } = input.field;
          const control = form.get(controlName(input.field));
          if (type === 'text' || type === 'textarea') control?.setValue(isCommon ? 'Crane' : play.write());
          // For a file field this is the component's own array. It has to be changed in place,
          // since assigning a new array to the variable wouldn't reach the component.
          const files = input instanceof AddonModDataFieldFileComponent && type === 'file' ? input.files : [];
          if (isCommon)
            files.length = 0; // the list doesn't tell them apart by their files
          else if (type === 'file' && !play.pick(3))
            files.splice(0, 1, await CoreFile.writeFile(`tmp/${play.write()}.txt`, 'x'));
          written[id] = {
            content: type === 'file' ? files[0] && CoreFile.getFileName(files[0]) : String(control?.value),
          };
        }
        // One expected string for each possible approval. With both approvals possible, the same
        // text is accepted with either ending.
        const saved = approvals.map((approval) => describe(written) + approval);
        await play.save(work, saved, async () => {
          await page.save(new Event('click'));
          return isDone();
        });
        if (!play.pick(2)) play.line = 'good';
      }
      play.close(page);
      return true;
    };

    return {
      onSite,
      /** The app may have ended before it heard of a change. */
      async afterCheck() {
        // The stored answers are invalidated before each request so that the app asks for the
        // current state. The list comes first, then each entry that the site has.
        await AddonModData.invalidateEntriesData(dataId);
        await AddonModData.getEntries(dataId, { cmId });
        for (const { id } of entries()) {
          await AddonModData.invalidateEntryData(dataId, id);
          await AddonModData.getEntry(dataId, id, { cmId });
        }
      },
      acts: {
        async add() {
          // Writes one to three entries, one after the other, if `pick(3)` gives 0 to 2.
          for (let count = 1 + play.pick(3); count; count--) await write(play.add());
        },
        async change() {
          const menu = await choose();
          return !!menu && write(find(menu.entry), menu.entry.id);
        },
        async delete() {
          const menu = await choose();
          // Undefined stands for an entry that should no longer exist.
          return !!menu && play.save(find(menu.entry), undefined, () => menu.deleteEntry());
        },
        async restore() {
          const menu = await choose(true);
          if (!menu) return false;
          const { id, contents, approved } = menu.entry;
          if (id < 0 && !approved) return false; // see `find`
          // The restored entry is recorded as new work, with the contents and approval it showed
          // while it was deleted.
          return play.save(play.add(), describe(contents) + APPROVAL[Number(approved)], () => menu.undoDelete());
        },
        async approve() {
          const menu = await choose();
          // Nothing is done if the database doesn't use approval or the user may not approve.
          if (!menu?.database.approval || !menu.access?.canapprove) return false;
          const { contents, approved } = menu.entry;
          // The expected approval is the opposite of the current one: for an approved entry,
          // Number(!true) is 0, which gives 'not approved'. The call is chosen by the same value,
          // so both must use the state read before the change.
          return play.save(find(menu.entry), `${describe(contents)}${APPROVAL[Number(!approved)]}`, () =>
            approved ? menu.disapproveEntry() : menu.approveEntry(),
          );
        },
      },
    };
  },
});
