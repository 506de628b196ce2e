import { Injectable } from '@angular/core';
import { beginSending, noteSent, type Sent } from '@/core/classes/arrived';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_NOTES_FORMAT } from '../constants';
import type { AddonNotesNote, AddonNotesPublishState } from '../types';
import {
  ADDON_NOTES_DELETED_TABLE as DELETED,
  ADDON_NOTES_OFFLINE_TABLE as NOTES,
  type AddonNotesDeletedNote,
  type AddonNotesOfflineNote,
} from './database';

/** Keeps new notes and deletions until the site has them. */
@Injectable({ providedIn: 'root' })
export class AddonNotesOfflineProvider {
  // Notes to add.

  /** @param sent Since when the site may have it. Absent when it was never sent. */
  async toNoteRow(
    userId: number,
    courseId: number,
    publishState: AddonNotesPublishState,
    content: string,
    siteId?: string,
    sent?: Sent<null>,
  ): Promise<CoreWaitingRow> {
    const site = await CoreSites.getSite(siteId);
    const created = CoreSiteClock.timestamp(site);
    const note: AddonNotesOfflineNote = {
      userid: userId,
      courseid: courseId,
      publishstate: publishState,
      content,
      format: ADDON_NOTES_FORMAT,
      created,
      lastmodified: created,
      sent: sent ? JSON.stringify(sent) : null,
    };
    return toWaitingRow(site, NOTES, note);
  }

  async saveNote(...note: Parameters<AddonNotesOfflineProvider['toNoteRow']>): Promise<void> {
    await storeRows([await this.toNoteRow(...note)]);
  }

  /**
   * To be called right before notes are sent: if no answer comes, the site may have them all the same. Answers those that
   * their author has not deleted meanwhile.
   */
  async noteSent(notes: AddonNotesOfflineNote[], siteId: string): Promise<AddonNotesOfflineNote[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const wanted = await Promise.all(
      notes.map(async ({ userid, content, created, deleted = null }) => {
        const key = { userid, content, created };
        await noteSent({ siteId, table: NOTES, key }, await beginSending(null, siteId));
        return db.countRecords(NOTES, { ...key, deleted });
      }),
    );
    return notes.filter((_, index) => wanted[index]);
  }

  /** Forgets a note that the site has, or doesn't want, unless its author has deleted it meanwhile. */
  async forgetNote({ userid, content, created, deleted }: AddonNotesOfflineNote, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(NOTES, { userid, content, created, deleted: deleted ?? null });
  }

  /**
   * Deletes a note for its author, or takes that back. One that was sent without an answer may be on the site, so it is
   * only marked, and the next sync deletes it there. Answers whether nothing waits any more. Rejects when the note has
   * just been sent.
   */
  async setDeleted(note: AddonNotesNote, isDeleted: boolean, siteId?: string): Promise<boolean> {
    const { userid, content, created = 0 } = note;
    const db = await CoreSites.getSiteDb(siteId);
    const key = { userid, content, created };
    if (isDeleted && (await db.deleteRecords(NOTES, { ...key, sent: null }))) return true;
    if (await db.updateRecords(NOTES, { deleted: isDeleted ? 1 : 0 }, key)) return false;
    throw new CoreError('Note not found.');
  }

  /** Rejects when there is none. */
  async getNote(userId: number, content: string, created: number, siteId?: string): Promise<AddonNotesOfflineNote> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(NOTES, { userid: userId, content, created });
  }

  getAllNotes(siteId?: string): Promise<AddonNotesOfflineNote[]> {
    return this.findNotes({}, siteId);
  }

  getNotesForCourse(courseId: number, siteId?: string): Promise<AddonNotesOfflineNote[]> {
    return this.findNotes({ courseid: courseId }, siteId);
  }

  getNotesForUser(userId: number, siteId?: string): Promise<AddonNotesOfflineNote[]> {
    return this.findNotes({ userid: userId }, siteId);
  }

  /** @param userId Id of the person whom the notes are about; everybody by default. */
  getNotesForCourseAndUser(courseId: number, userId?: number, siteId?: string): Promise<AddonNotesOfflineNote[]> {
    return this.findNotes({ courseid: courseId, ...(userId && { userid: userId }) }, siteId);
  }

  getNotesWithPublishState(publishState: AddonNotesPublishState, siteId?: string): Promise<AddonNotesOfflineNote[]> {
    return this.findNotes({ publishstate: publishState }, siteId);
  }

  async hasNotesForCourse(courseId: number, siteId?: string): Promise<boolean> {
    return (await this.getNotesForCourse(courseId, siteId)).length > 0;
  }

  async hasNotesForUser(userId: number, siteId?: string): Promise<boolean> {
    return (await this.getNotesForUser(userId, siteId)).length > 0;
  }

  async hasNotesWithPublishState(publishState: AddonNotesPublishState, siteId?: string): Promise<boolean> {
    return (await this.getNotesWithPublishState(publishState, siteId)).length > 0;
  }

  // Notes to delete.

  async toDeletionRow(noteId: number, courseId: number, siteId?: string): Promise<CoreWaitingRow> {
    const record: AddonNotesDeletedNote = { noteid: noteId, courseid: courseId, deleted: CoreTimeUtils.timestamp() };
    return toWaitingRow(await CoreSites.getSite(siteId), DELETED, record);
  }

  async deleteNote(noteId: number, courseId: number, siteId?: string): Promise<void> {
    await storeRows([await this.toDeletionRow(noteId, courseId, siteId)]);
  }

  async undoDeleteNote(noteId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(DELETED, { noteid: noteId });
  }

  async getAllDeletedNotes(siteId?: string): Promise<AddonNotesDeletedNote[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(DELETED);
  }

  async getCourseDeletedNotes(courseId: number, siteId?: string): Promise<AddonNotesDeletedNote[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(DELETED, { courseid: courseId });
  }

  private async findNotes(conditions: SQLiteDBRecordValues, siteId?: string): Promise<AddonNotesOfflineNote[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(NOTES, conditions, 'rowid'); // in the order in which they were written
  }
}

export const AddonNotesOffline = makeSingletonProxy(AddonNotesOfflineProvider);
