export const ADDON_BADGES_PAGE_NAME = 'badges';
/** Names by which a site takes badges out of profiles, and out of the user menu. */
export const ADDON_BADGES_FEATURE_NAME = 'CoreUserDelegate_AddonBadges';
export const ADDON_BADGES_MENU_FEATURE_NAME = 'CoreUserDelegate_AddonBadges:account';
