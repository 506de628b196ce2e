import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

export const ADDON_MOD_CHAT_COMPONENT = 'qzaModChat';
export const ADDON_MOD_CHAT_PAGE_NAME = 'mod_chat';
/** Time between two questions for new messages, in milliseconds. */
export const ADDON_MOD_CHAT_POLL_INTERVAL = 4000;
/** Stands for everybody instead of the user whom somebody beeps. */
export const ADDON_MOD_CHAT_BEEP_ALL = 'all';

export const ADDON_MOD_CHAT_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModChat',
  modName: 'chat',
  component: ADDON_MOD_CHAT_COMPONENT,
  updatesNames: /^.*files$/,
};
