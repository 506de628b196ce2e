export const ADDON_MESSAGEOUTPUT_AIRNOTIFIER_PAGE_NAME = 'messageoutput-airnotifier';
/** Whether the administrator has heard often enough that nobody gets notifications. */
export const ADDON_MESSAGEOUTPUT_AIRNOTIFIER_DONT_REMIND = 'AddonMessageOutputAirnotifierDontRemindDisabled';
