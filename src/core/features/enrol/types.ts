import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreEnrolAction } from './constants';

/** A way to enrol in a course, as its teachers have set it up. */
export interface CoreEnrolMethodRecord {
  /** Id of the enrolment instance. */
  id: number;
  courseid: number;
  /** Such as "self" or "guest". */
  type: string;
  name: string;
  /** Whether people can enrol with it at the moment. */
  status: boolean | number | string;
}

/** An icon on the card of a course that shows how people can enrol. */
export interface CoreEnrolIconRecord {
  /** Key of a text. */
  label: string;
  icon: string;
  className?: string;
}

export interface CoreEnrolAccessResult {
  /** Whether the user can enter the course, if necessary after entering something. */
  canAccess: boolean;
  requiresUserInput?: boolean;
}

/** The open enrolment methods of a course, sorted by how the app supports them. */
export interface CoreEnrolMethodsByType {
  self: CoreEnrolMethodRecord[];
  guest: CoreEnrolMethodRecord[];
  /** Whether there is a method that only works in the browser. */
  hasBrowser: boolean;
  /** Whether there is a method that the app doesn't support. */
  hasNotSupported: boolean;
}

/** Knows one type of enrolment. */
export interface CoreEnrolHandler extends CoreDelegateHandler {
  type: string;
  enrolmentAction: CoreEnrolAction;
  getInfoIcons?(courseId: number): Promise<CoreEnrolIconRecord[]>;
  /** Makes the stored data about a method old. */
  invalidate?(method: CoreEnrolMethodRecord): Promise<void>;
}

/** Lets users enrol in the app. */
export interface CoreEnrolSelfHandler extends CoreEnrolHandler {
  enrolmentAction: CoreEnrolAction.SELF;
  /** Enrols the user after asking for everything that is needed. Answers whether the user is enrolled now. */
  enrol(method: CoreEnrolMethodRecord): Promise<boolean>;
}

/** Lets users view a course without being enrolled. */
export interface CoreEnrolGuestHandler extends CoreEnrolHandler {
  enrolmentAction: CoreEnrolAction.GUEST;
  /** Finds out whether guests can enter, without asking the user. */
  canAccess(method: CoreEnrolMethodRecord): Promise<CoreEnrolAccessResult>;
  /** Asks the user for what the method needs. Answers whether the user may enter the course now. */
  validateAccess(method: CoreEnrolMethodRecord): Promise<boolean>;
}
