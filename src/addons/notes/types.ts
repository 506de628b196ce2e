/** Who gets to see a note: its author, the teachers of the course, or those of the whole site. */
export type AddonNotesPublishState = 'personal' | 'course' | 'site';

/** A note about somebody, from the site or from the device. */
export interface AddonNotesNote {
  /** Absent while the site does not have it. */
  id?: number;
  userid: number;
  courseid: number;
  /** HTML. */
  content: string;
  /** In seconds. */
  created?: number;
  lastmodified: number;
  /** Its author. Absent while the site does not have it. */
  usermodified?: number;
  /** Whether the site does not have it yet. */
  offline?: boolean;
  /** Whether the site does not know yet that it is deleted. */
  deleted?: boolean;
  userfullname?: string;
  userprofileimageurl?: string;
}

/** What a site answers: a list for each publish state, as far as there are any. */
export type AddonNotesGetCourseNotesWSResponse = Partial<Record<`${AddonNotesPublishState}notes`, AddonNotesNote[]>>;

export interface AddonNotesNoteToCreate {
  userid: number;
  publishstate: string;
  courseid: number;
  text: string;
  format: number;
}

/** What became of one note. */
export interface AddonNotesCreateNoteResult {
  /** -1 when the site has refused it. */
  noteid: number;
  errormessage?: string;
}

export interface AddonNotesSyncResult {
  warnings: string[];
}
