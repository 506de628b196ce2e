import { Injectable } from '@angular/core';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { trySending } from '@/core/classes/send-or-store';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ADDON_NOTES_FORMAT } from '../constants';
import type {
  AddonNotesCreateNoteResult,
  AddonNotesGetCourseNotesWSResponse,
  AddonNotesNote,
  AddonNotesNoteToCreate,
  AddonNotesPublishState,
} from '../types';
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
    return trySending({
      siteId,
      version: noteText,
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
    await CoreUtils.ignoreErrors(this.invalidateNotes(courseId, undefined, siteId));
  }

  /** Answers the result for each note, in the same order. */
  async addNotesOnline(notes?: AddonNotesNoteToCreate[], siteId?: string): Promise<AddonNotesCreateNoteResult[]> {
    if (!notes?.length) return [];
    const site = await CoreSites.getSite(siteId);
    return site.write<AddonNotesCreateNoteResult[]>(CREATE_FUNCTION, { notes }, { membersExpected: { 0: 'object' } });
  }

  /** Deletes a note. Answers true when it is gone, and false when the deletion waits on the device. */
  async deleteNote(note: AddonNotesNote, courseId: number, siteId = CoreSites.getCurrentSiteId()): Promise<boolean> {
    const { id } = note;
    if (note.offline || !id) {
      await AddonNotesOffline.deleteOfflineNote(note.userid, note.content, note.created ?? 0, siteId);
      return true;
    }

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
    void CoreUtils.ignoreErrors(this.invalidateNotes(courseId, undefined, siteId));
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
      notes = selectAbout(userId, ofCourse);
    }
    if (onlyOnline) return notes;

    // a copy, as others who ask at the same time get the same object
    const all = { ...notes };
    for (const note of await AddonNotesOffline.getNotesForCourseAndUser(courseId, userId, site.getId())) {
      const list = `${note.publishstate as AddonNotesPublishState}notes` as const;
      all[list] = [{ ...note, offline: true }, ...(all[list] ?? [])];
    }
    return all;
  }

  /** Marks the notes that are still to be deleted from the site. */
  async setOfflineDeletedNotes(notes: AddonNotesNote[], courseId: number, siteId?: string): Promise<void> {
    const deleted = new Set(
      (await AddonNotesOffline.getCourseDeletedNotes(courseId, siteId)).map(({ noteid }) => noteid),
    );
    for (const note of notes) note.deleted = !!note.id && deleted.has(note.id);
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
        ...CoreSites.getReadingStrategyPreSets(strategy),
      },
    );
  }
}

export const AddonNotes = makeSingletonProxy(AddonNotesProvider);

function selectAbout(
  userId: number,
  { sitenotes, coursenotes, personalnotes }: AddonNotesGetCourseNotesWSResponse,
): AddonNotesGetCourseNotesWSResponse {
  const select = (notes?: AddonNotesNote[]): AddonNotesNote[] | undefined =>
    notes?.filter(({ userid }) => userid === userId);
  return { sitenotes: select(sitenotes), coursenotes: select(coursenotes), personalnotes: select(personalnotes) };
}
