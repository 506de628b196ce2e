import { Injectable } from '@angular/core';
import { confirm, hasSameWords } from '@/core/classes/arrived';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { trySending } from '@/core/classes/send-or-store';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { updateStored, updateStoredStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { findArrived } from '../classes/find-arrived';
import { ADDON_NOTES_FORMAT } from '../constants';
import type {
  AddonNotesCreateNoteResult,
  AddonNotesGetCourseNotesWSResponse,
  AddonNotesNote,
  AddonNotesNoteToCreate,
  AddonNotesPublishState,
} from '../types';
import { ADDON_NOTES_OFFLINE_TABLE } from './database';
import { AddonNotesOffline } from './notes-offline';

export type * from '../types';

const CREATE_FUNCTION = 'core_notes_create_notes';

/** Reads the notes that teachers have written about users of a course, and adds or deletes notes. */
@Injectable({ providedIn: 'root' })
export class AddonNotesProvider {
  /** Adds a note. Answers true when the site has it, and false when it waits on the device. */
  async addNote(
    userId: number,
    courseId: number,
    publishState: AddonNotesPublishState,
    noteText: string,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const waiting = await AddonNotesOffline.getNotesForCourseAndUser(courseId, userId, siteId);
    return trySending({
      siteId,
      version: null,
      // if one with the same words was sent without arriving, a sync would take this one for it
      mustWait: waiting.some((note) => note.publishstate === publishState && hasSameWords(note.content, noteText)),
      send: () => this.addNoteOnline(userId, courseId, publishState, noteText, siteId),
      rows: (sent) => AddonNotesOffline.toNoteRow(userId, courseId, publishState, noteText, siteId, sent),
    });
  }

  async addNoteOnline(
    userId: number,
    courseId: number,
    publishState: AddonNotesPublishState,
    noteText: string,
    siteId?: string,
  ): Promise<void> {
    const [result] = await this.addNotesOnline(
      [{ userid: userId, publishstate: publishState, courseid: courseId, text: noteText, format: ADDON_NOTES_FORMAT }],
      siteId,
    );
    // The error code marks this as a refusal by the site. Without it, the note would wait on the device for ever.
    if (result?.noteid === -1) throw new CoreWSError({ message: result.errormessage, errorcode: 'notenotcreated' });
  }

  /** Answers the result for each note, in the same order. */
  async addNotesOnline(notes?: AddonNotesNoteToCreate[], siteId?: string): Promise<AddonNotesCreateNoteResult[]> {
    if (!notes?.length) return [];
    const site = await CoreSites.getSite(siteId);
    const results = await site.write<AddonNotesCreateNoteResult[]>(
      CREATE_FUNCTION,
      { notes },
      { membersExpected: { 0: 'object' } },
    );
    const created = CoreSiteClock.timestamp(site);
    await Promise.all(
      results.map(async ({ noteid: id }, index) => {
        const { text: content, publishstate, ...note } = notes[index];
        const added = { ...note, id, content, created, lastmodified: created, usermodified: site.getUserId() };
        if (id > 0) await this.addToStored(added, publishstate, siteId);
      }),
    );
    return results;
  }

  /** Adds a note that the site has got to the stored lists in which it is. */
  async addToStored(note: AddonNotesNote, publishState: string, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    const { id, courseid, userid } = note;
    if (id) await confirm(ADDON_NOTES_OFFLINE_TABLE, id, siteId);
    const name = `${publishState as AddonNotesPublishState}notes` as const;
    const add = (lists: AddonNotesGetCourseNotesWSResponse) => {
      lists[name] = [note, ...(lists[name] ?? []).filter((other) => other.id !== id)];
    };
    await Promise.all(
      [undefined, userid].map((about) => updateStored(this.getNotesCacheKey(courseid, about), add, siteId)),
    );
  }

  /** Deletes a note. Answers true when it is gone, and false when the deletion waits on the device. */
  async deleteNote(note: AddonNotesNote, courseId: number, siteId = CoreSites.getCurrentSiteId()): Promise<boolean> {
    const { id } = note;
    if (note.offline || !id) return AddonNotesOffline.setDeleted(note, true, siteId);

    return trySending({
      siteId,
      send: () => this.deleteNotesOnline([id], courseId, siteId),
      rows: () => AddonNotesOffline.toDeletionRow(id, courseId, siteId),
    });
  }

  async deleteNotesOnline(noteIds: number[], courseId: number, siteId?: string): Promise<void> {
    // a request can't hold an empty list
    if (!noteIds.length) return;
    const site = await CoreSites.getSite(siteId);
    // The site answers a list, which has a warning for each note that was deleted before.
    await site.write('core_notes_delete_notes', { notes: noteIds }, { typeExpected: 'any' });
    const remove = (notes?: AddonNotesNote[]) => notes?.filter(({ id }) => !noteIds.includes(id!));
    await updateStoredStartingWith<AddonNotesGetCourseNotesWSResponse>(
      this.getNotesPrefixCacheKey(courseId),
      (answer) => changeLists(answer, remove),
      siteId,
    );
  }

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).canUseAdvancedFeature('enablenotes');
  }

  /**
   * Whether the user may write notes in a course. To find out, the app sends a note about a user that doesn't exist:
   * the site checks the permission, but doesn't store the note.
   */
  async isPluginAddNoteEnabledForCourse(courseId: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const notes = [{ userid: -1, publishstate: 'personal', courseid: courseId, text: '', format: ADDON_NOTES_FORMAT }];
    return CoreUtils.promiseWorks(
      site.read(CREATE_FUNCTION, { notes }, { updateFrequency: CoreSiteUpdateFrequency.RARELY }),
    );
  }

  async isPluginViewNotesEnabledForCourse(courseId: number, siteId?: string): Promise<boolean> {
    return CoreUtils.promiseWorks(this.getNotes(courseId, undefined, false, true, siteId));
  }

  /** The beginning of all cache keys for a course. */
  getNotesPrefixCacheKey(courseId: number): string {
    return `qzaNotes:notes:${courseId}:`;
  }

  /** @param userId Id of the person whom the notes are about; everybody by default. */
  getNotesCacheKey(courseId: number, userId?: number): string {
    return this.getNotesPrefixCacheKey(courseId) + (userId || '');
  }

  /**
   * The notes of a course by who can see them. Those that wait on the device come first.
   *
   * @param userId Id of the person whom the notes are about; everybody by default.
   */
  async getNotes(
    courseId: number,
    userId?: number,
    ignoreCache = false,
    onlyOnline = false,
    siteId?: string,
  ): Promise<AddonNotesGetCourseNotesWSResponse> {
    const site = await CoreSites.getSite(siteId);
    let notes: AddonNotesGetCourseNotesWSResponse;
    try {
      notes = await this.readNotes(
        site,
        courseId,
        userId,
        ignoreCache ? CoreSitesReadingStrategy.ONLY_NETWORK : undefined,
      );
    } catch (error) {
      if (!userId || ignoreCache || CoreUtils.isWebServiceError(error)) throw error;
      const ofCourse = await this.readNotes(site, courseId, undefined, CoreSitesReadingStrategy.ONLY_CACHE).catch(
        () => {
          throw error;
        },
      );
      // the stored list of the whole course also has the notes about this person
      notes = changeLists(ofCourse, (list) => list?.filter((note) => note.userid === userId));
    }
    if (onlyOnline) return notes;

    const waiting = await AddonNotesOffline.getNotesForCourseAndUser(courseId, userId, site.getId());
    // what waits is shown once, also when it has arrived without an answer
    const arrived = [...findArrived(waiting, notes, site.getUserId()).values()];
    const all = changeLists(notes, (list) => list?.filter((note) => !arrived.includes(note)));
    for (const note of waiting) {
      const list = `${note.publishstate as AddonNotesPublishState}notes` as const;
      all[list] = [{ ...note, deleted: !!note.deleted, offline: true }, ...(all[list] ?? [])];
    }
    return all;
  }

  /** The notes of a course with their texts as they were written. Rejects without the site. */
  async getWrittenNotes(courseId: number, siteId?: string): Promise<AddonNotesGetCourseNotesWSResponse> {
    const site = await CoreSites.getSite(siteId);
    return this.readNotes(site, courseId, undefined, CoreSitesReadingStrategy.AS_WRITTEN);
  }

  /** Marks the notes that are still to be deleted from the site. */
  async setOfflineDeletedNotes(notes: AddonNotesNote[], courseId: number, siteId?: string): Promise<void> {
    const deleted = new Set(
      (await AddonNotesOffline.getCourseDeletedNotes(courseId, siteId)).map(({ noteid }) => noteid),
    );
    for (const note of notes) if (note.id) note.deleted = deleted.has(note.id);
  }

  /** Adds the names and pictures of those whom the notes are about. */
  async getNotesUserData(notes: AddonNotesNote[]): Promise<AddonNotesNote[]> {
    await Promise.all(
      notes.map(async (note) => {
        try {
          const { fullname, profileimageurl } = await CoreUser.getProfile(note.userid, note.courseid, true);
          Object.assign(note, { userfullname: fullname, userprofileimageurl: profileimageurl });
        } catch {
          note.userfullname = Translate.instant('core.user.userwithid', { id: note.userid });
        }
      }),
    );
    return notes;
  }

  /**
   * @param userId Makes only the list for this person old. By default, that for everybody and those for single people
   * become old.
   */
  async invalidateNotes(courseId: number, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (userId) await site.invalidateWsCacheForKey(this.getNotesCacheKey(courseId, userId));
    else await site.invalidateWsCacheForKeyStartingWith(this.getNotesPrefixCacheKey(courseId));
  }

  async logView(courseId: number, userId = 0, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('core_notes_view_notes', { courseid: courseId, userid: userId });
  }

  private readNotes(
    site: CoreSite,
    courseId: number,
    userId?: number,
    strategy?: CoreSitesReadingStrategy,
  ): Promise<AddonNotesGetCourseNotesWSResponse> {
    return site.read(
      'core_notes_get_course_notes',
      { courseid: courseId, ...(userId && { userid: userId }) },
      {
        cacheKey: this.getNotesCacheKey(courseId, userId),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
        membersExpected: { warnings: 'object' },
        ...CoreSites.getReadingStrategyPreSets(strategy),
      },
    );
  }
}

export const AddonNotes = makeSingletonProxy(AddonNotesProvider);

const changeLists = (
  lists: AddonNotesGetCourseNotesWSResponse,
  change: (notes?: AddonNotesNote[]) => AddonNotesNote[] | undefined,
): AddonNotesGetCourseNotesWSResponse => ({
  ...lists,
  sitenotes: change(lists.sitenotes),
  coursenotes: change(lists.coursenotes),
  personalnotes: change(lists.personalnotes),
});
