/*
 * Answers the request for a user's badges from the badge data of the site, with the newest badge
 * first. Names become HTML and each picture path becomes a file URL.
 */
import { badgesOf } from '../data/badges';
import { toHtml } from '../escape';
import { type SiteFunctions, siteFunction } from '../function';
import { int, optional } from '../parameters';

/**
 * A userid of 0 stands for the caller, and a courseid of 0 for badges of any course.
 */
export const badges: SiteFunctions = {
  core_badges_get_user_badges: siteFunction(
    { userid: optional(int, 0), courseid: optional(int, 0) },
    ({ userid, courseid }, { site, user, fileUrl }) => ({
      badges: badgesOf(site)
        .filter((given) => given.userid === (userid || user.id) && (!courseid || given.badge.courseid === courseid))
        .map(({ picture, badge }) => ({
          ...badge,
          name: toHtml(badge.name),
          issuername: toHtml(badge.issuername),
          badgeurl: fileUrl(picture),
        }))
        .sort((a, b) => b.dateissued - a.dateissued),
      warnings: [],
    }),
  ),
};
