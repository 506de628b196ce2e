/** Who can see a note: only its author, the teachers of the course, or the teachers of the whole site. */
export type AddonNotesPublishState = 'personal' | 'course' | 'site';

/** A note about somebody, from the site or from the device. */
export interface AddonNotesNote {
  /** Absent while the note is only on the device. */
  id?: number;
  userid: number;
  courseid: number;
  /** HTML. */
  content: string;
  /** In seconds. */
  created?: number;
  lastmodified: number;
  /** Id of the author. Absent while the note is only on the device. */
  usermodified?: number;
  /** Whether the note is only on the device. */
  offline?: boolean;
  /** Whether the note is still to be deleted from the site. */
  deleted?: boolean;
  userfullname?: string;
  userprofileimageurl?: string;
}

/** The answer of the site: a list for each publish state that has notes. */
export type AddonNotesGetCourseNotesWSResponse = Partial<Record<`${AddonNotesPublishState}notes`, AddonNotesNote[]>>;

export interface AddonNotesNoteToCreate {
  userid: number;
  publishstate: string;
  courseid: number;
  text: string;
  format: number;
}

/** The result of adding a note. */
export interface AddonNotesCreateNoteResult {
  /** -1 when the site has refused it. */
  noteid: number;
  errormessage?: string;
}

export interface AddonNotesSyncResult {
  warnings: string[];
}
