/** The component to which the stored answers about video meetings belong. */
export const ADDON_MOD_BBB_COMPONENT = 'qzaModBigBlueButtonBN';

/** First part of the path of the screen. */
export const ADDON_MOD_BBB_PAGE_NAME = 'mod_bigbluebuttonbn';

/** The function without which the app has no use for meetings. */
export const ADDON_MOD_BBB_MEETING_INFO = 'mod_bigbluebuttonbn_meeting_info';

/** In what form a recording is there. */
export enum AddonModBBBRecordingPlaybackTypes {
  NOTES = 'notes',
  PODCAST = 'podcast',
  PRESENTATION = 'presentation',
  SCREENSHARE = 'screenshare',
  STATISTICS = 'statistics',
  VIDEO = 'video',
}
