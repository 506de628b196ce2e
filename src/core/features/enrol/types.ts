import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreEnrolAction } from './constants';

/** A way into a course, as its teachers have set it up. */
export interface CoreEnrolMethodRecord {
  /** Id of the enrolment instance. */
  id: number;
  courseid: number;
  /** Such as "self" or "guest". */
  type: string;
  name: string;
  /** Whether it is open. */
  status: boolean | number | string;
}

/** Tells on the card of a course how people get in. */
export interface CoreEnrolIconRecord {
  /** Key of a text. */
  label: string;
  icon: string;
  className?: string;
}

export interface CoreEnrolAccessResult {
  /** Whether the user can get in, at once or after he has entered something. */
  canAccess: boolean;
  requiresUserInput?: boolean;
}

/** The open ways into a course, by what the app can do with them. */
export interface CoreEnrolMethodsByType {
  self: CoreEnrolMethodRecord[];
  guest: CoreEnrolMethodRecord[];
  /** Whether one of them needs the browser. */
  hasBrowser: boolean;
  /** Whether there is one that the app does not know. */
  hasNotSupported: boolean;
}

/** Knows one type of enrolment. */
export interface CoreEnrolHandler extends CoreDelegateHandler {
  type: string;
  enrolmentAction: CoreEnrolAction;
  getInfoIcons?(courseId: number): Promise<CoreEnrolIconRecord[]>;
  /** Drops what is stored about a method. */
  invalidate?(method: CoreEnrolMethodRecord): Promise<void>;
}

/** Lets users enrol in the app. */
export interface CoreEnrolSelfHandler extends CoreEnrolHandler {
  enrolmentAction: CoreEnrolAction.SELF;
  /** Enrols the user, with all that he has to be asked. Answers whether he is in now. */
  enrol(method: CoreEnrolMethodRecord): Promise<boolean>;
}

/** Lets users look in without being enrolled. */
export interface CoreEnrolGuestHandler extends CoreEnrolHandler {
  enrolmentAction: CoreEnrolAction.GUEST;
  /** Asks the user nothing. */
  canAccess(method: CoreEnrolMethodRecord): Promise<CoreEnrolAccessResult>;
  /** Asks the user for what the method needs. Answers whether he may go in now. */
  validateAccess(method: CoreEnrolMethodRecord): Promise<boolean>;
}
