import type { CoreSitesReadingStrategy } from '@/core/services/sites';

export interface AddonModChatReadOptions {
  /** Id of the course module to which the stored answer belongs. */
  cmId?: number;
  readingStrategy?: CoreSitesReadingStrategy;
  siteId?: string;
}

export interface AddonModChatChat {
  id: number;
  coursemodule: number;
  course?: number;
  name: string;
  intro?: string;
  /** When the next session begins, in seconds. */
  chattime?: number;
  /** How the sessions repeat; 0 if the next session is not announced. */
  schedule?: number;
}

export interface AddonModChatMessage {
  userid: number;
  /** Whether it tells that somebody has come ("enter") or gone ("exit"). */
  system?: boolean;
  /** `system` for messages of past sessions. */
  issystem?: boolean;
  /** May hold HTML. */
  message: string;
  /** In seconds. */
  timestamp: number;
  /** Id of the user who is beeped, or "all"; else empty. */
  beep?: string;
  userfullname?: string;
  userprofileimageurl?: string;
}

/** A message, and how to show it. */
export interface AddonModChatFormattedMessage extends AddonModChatMessage {
  /** Whether it is the first of its day. */
  showDate?: boolean;
  /** Whether it is a notice, not what somebody says. */
  special?: boolean;
  /** Whether to show who says it. */
  showUserData?: boolean;
  /** Whether the bubble points at who says it. */
  showTail?: boolean;
  /** Name of the user who is beeped. */
  beepWho?: string;
}

export interface AddonModChatLatestMessages {
  messages: AddonModChatMessage[];
  /** To be given with the next question. */
  chatnewlasttime?: number;
}

export interface AddonModChatUser {
  id: number;
  fullname: string;
  profileimageurl?: string;
}

export interface AddonModChatSessionUser {
  userid: number;
  messagecount: number;
  userfullname?: string;
}

export interface AddonModChatSession {
  /** In seconds. */
  sessionstart: number;
  sessionend: number;
  sessionusers: AddonModChatSessionUser[];
  iscomplete?: boolean;
}
