/*
 * Brings the notes and deletions stored on the device to the site, course by course. A background
 * run collects the courses with waiting work, syncs each, keeps the warnings and raises an event
 * that makes an open list reload. Within a course, a refusal by the site is final: its reason
 * becomes a warning and the row is removed. Any other failure is thrown and the rows stay for the
 * next sync. Because an answer can get lost, notes are marked before they are sent, and marked
 * ones are first looked for on the site.
 */
import { Injectable } from '@angular/core';
import { askSite, getSent } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSyncBaseProvider } from '@/core/classes/sync-base';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { findArrived } from '../classes/find-arrived';
import { ADDON_NOTES_AUTO_SYNCED, ADDON_NOTES_SYNC_INTERVAL } from '../constants';
import type { AddonNotesNote, AddonNotesSyncResult } from '../types';
import type { AddonNotesDeletedNote, AddonNotesOfflineNote } from './database';
import { AddonNotes } from './notes';
import { AddonNotesOffline } from './notes-offline';

/** Sends new notes and deletions that wait on the device. Those of a course are sent together. */
@Injectable({ providedIn: 'root' })
export class AddonNotesSyncProvider extends CoreSyncBaseProvider<AddonNotesSyncResult> {
  static readonly AUTO_SYNCED = ADDON_NOTES_AUTO_SYNCED;

  override syncInterval = ADDON_NOTES_SYNC_INTERVAL;

  constructor() {
    super('AddonNotesSync');
  }

  /** @param force Whether to sync also what was synced a short while ago. */
  async syncAllNotes(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all notes', (id) => this.syncAllNotesFunc(force, id), siteId);
  }

  async syncNotesIfNeeded(courseId: number, siteId?: string): Promise<AddonNotesSyncResult | undefined> {
    // The undefined answer tells syncAllNotesFunc that nothing was done, so it neither keeps
    // warnings nor raises the event.
    return (await this.isSyncNeeded(courseId, siteId)) ? this.syncNotes(courseId, siteId) : undefined;
  }

  async syncNotes(courseId: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonNotesSyncResult> {
    return this.startSync(courseId, siteId, () => this.performSyncNotes(courseId, siteId));
  }

  protected async syncAllNotesFunc(force: boolean, siteId: string): Promise<void> {
    const [notes, deletions] = await Promise.all([
      AddonNotesOffline.getAllNotes(siteId),
      AddonNotesOffline.getAllDeletedNotes(siteId),
    ]);
    // A course with two new notes and one deletion appears once here and is synced once.
    const courseIds = new Set([...notes, ...deletions].map(({ courseid }) => courseid));
    await CoreUtils.allPromises(
      [...courseIds].map(async (courseId) => {
        const result = await (force ? this.syncNotes(courseId, siteId) : this.syncNotesIfNeeded(courseId, siteId));
        if (!result) return;
        // the warnings are shown when the user opens the list of notes
        await this.keepSyncWarnings(courseId, result.warnings, siteId);
        CoreEvents.trigger(ADDON_NOTES_AUTO_SYNCED, { courseId, warnings: result.warnings }, siteId);
      }),
    );
  }

  protected async performSyncNotes(courseId: number, siteId: string): Promise<AddonNotesSyncResult> {
    const [notes, deletions] = await Promise.all([
      AddonNotesOffline.getNotesForCourse(courseId, siteId),
      AddonNotesOffline.getCourseDeletedNotes(courseId, siteId),
    ]);
    // Comes before the network check, so a course without waiting work succeeds offline too.
    if (!notes.length && !deletions.length) return { warnings: [] };
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();

    // Filled by both tasks below. As it is a set, a reason that the site gives for several notes
    // leads to one warning.
    const errors = new Set<string>();
    try {
      await CoreUtils.allPromises([
        this.sendNotes(notes, errors, siteId),
        this.sendDeletions(deletions, courseId, errors, siteId),
      ]);
    } catch (error) {
      // One task may have been refused, and its rows removed, before the other failed. Its reasons
      // would be lost with the error, so they are stored first.
      await this.keepSyncWarnings(courseId, await describeErrors([...errors], courseId, siteId), siteId);
      throw error;
    }
    return { warnings: await describeErrors([...errors], courseId, siteId) };
  }

  /**
   * The order matters: find what has arrived, delete there what its author no longer wants, mark
   * the rest as sent, send it, keep the text of refused notes and only then forget the rows. An
   * error on the way leaves the rows in place.
   */
  private async sendNotes(notes: AddonNotesOfflineNote[], errors: Set<string>, siteId: string): Promise<void> {
    const arrived = await this.findArrived(notes, siteId);
    // Picks the site's ids of notes that arrived but were deleted by their author since. A row
    // with deleted 1 that was found as note 7 gives 7; one with deleted null or 0 gives nothing.
    const unwanted = [...arrived].flatMap(([{ deleted }, { id }]) => (deleted && id) || []);
    if (unwanted.length)
      await collectRefusal(errors, () => AddonNotes.deleteNotesOnline(unwanted, notes[0].courseid, siteId));

    // Marks the notes before they are sent and leaves out those deleted in the meantime. Notes
    // that are marked as deleted and weren't found on the site are not sent at all.
    const missing = await AddonNotesOffline.noteSent(
      notes.filter((note) => !arrived.has(note) && !note.deleted),
      siteId,
    );
    const refusals = await sendAll(missing, siteId);
    await Promise.all(
      missing.map(async ({ courseid, content }, index) => {
        const reason = refusals[index];
        // An empty reason is a refusal as well, so this must compare with undefined.
        if (reason === undefined) return;
        errors.add(reason);
        const [warning] = await describeErrors([reason], courseid, siteId);
        // Must be done before forgetNote removes the row, which holds the text that the user
        // wrote.
        await CoreRefusedWork.keep(warning, [content], siteId);
      }),
    );
    // Covers arrived, sent, refused and unwanted notes alike. forgetNote compares the deleted
    // value read at the start, so a note that its author deletes during the sync keeps its row,
    // and the next sync can delete it on the site.
    await Promise.all(notes.map((note) => AddonNotesOffline.forgetNote(note, siteId)));
  }

  private async findArrived(
    notes: AddonNotesOfflineNote[],
    siteId: string,
  ): Promise<Map<AddonNotesOfflineNote, AddonNotesNote>> {
    // If no note was sent before, none can have arrived, and the question to the site is spared.
    if (!notes.some(getSent)) return new Map();
    const site = await CoreSites.getSite(siteId);
    const [known = {}] = await askSite(async () => [await AddonNotes.getWrittenNotes(notes[0].courseid, siteId)]);
    const arrived = findArrived(notes, known, site.getUserId());
    await Promise.all(
      Array.from(arrived, ([{ publishstate }, note]) => AddonNotes.addToStored(note, publishstate, siteId)),
    );
    return arrived;
  }

  private async sendDeletions(
    deletions: AddonNotesDeletedNote[],
    courseId: number,
    errors: Set<string>,
    siteId: string,
  ): Promise<void> {
    const ids = deletions.map(({ noteid }) => noteid);
    await collectRefusal(errors, () => AddonNotes.deleteNotesOnline(ids, courseId, siteId));
    // Only removes the waiting rows and brings nothing back on the site. A refused deletion is
    // dropped too, while an undecided one has thrown above and is tried again.
    await Promise.all(ids.map((id) => AddonNotesOffline.undoDeleteNote(id, siteId)));
  }
}

export const AddonNotesSync = makeSingletonProxy(AddonNotesSyncProvider);

/**
 * Sends all notes. Answers for each of them why the site has refused it, or nothing. Fails only when the site has not
 * decided.
 */
async function sendAll(notes: AddonNotesOfflineNote[], siteId: string): Promise<(string | undefined)[]> {
  try {
    const results = await AddonNotes.addNotesOnline(
      notes.map(({ userid, publishstate, courseid, content, format }) => ({
        userid,
        publishstate,
        courseid,
        text: content,
        format,
      })),
      siteId,
    );
    // Results are matched to the notes by position, and a noteid of -1 stands for a refusal. Ids
    // 12 and -1, the latter with the message "Too long", give undefined and "Too long".
    return results.map(({ noteid, errormessage = '' }) => (noteid === -1 ? errormessage : undefined));
  } catch (error) {
    // A web service error is the site's decision about the whole request, so each note gets the
    // same reason. After other errors, such as a lost connection, it is unknown whether the notes
    // have arrived.
    if (!CoreUtils.isWebServiceError(error)) throw error;
    return notes.map(() => CoreTextUtils.getErrorMessageFromError(error) ?? '');
  }
}

/** Adds the site's reason if it refuses. Fails only when the site has not decided. */
async function collectRefusal(errors: Set<string>, send: () => Promise<void>): Promise<void> {
  try {
    await send();
  } catch (error) {
    if (!CoreUtils.isWebServiceError(error)) throw error;
    errors.add(CoreTextUtils.getErrorMessageFromError(error) ?? '');
  }
}

async function describeErrors(errors: string[], courseId: number, siteId: string): Promise<string[]> {
  if (!errors.length) return [];
  // The name only makes the warning easier to read, so if the course can't be had, its id is used
  // instead.
  const course = await CoreCourses.getUserCourse(courseId, true, siteId).catch(() => undefined);
  return errors.map((error) =>
    Translate.instant('addon.notes.warningnotenotsent', { course: course?.fullname ?? courseId, error }),
  );
}
