/*
 * Describes the site and the current user to the app, built from the context of the call in one
 * expression. The site's name is that of the first course, so the order of `site.courses` matters.
 * Each name in `site.functionNames` is listed with the site's own version. An advanced feature is
 * reported as enabled, with the value 1, by being in the list of names here.
 */
import type { CoreSiteInfo } from '@/core/classes/site/types';
import { SITE_HOME } from '../data/courses';
import { USER_QUOTA } from '../data/private-files';
import { fullName } from '../data/users';
import { toHtml } from '../escape';
import { type SiteFunctions, siteFunction } from '../function';
import { pictureUrl } from './user';

export const webservice: SiteFunctions = {
  core_webservice_get_site_info: siteFunction({}, (_, { site, user, language, fileUrl }): CoreSiteInfo => ({
    siteurl: site.url,
    sitename: toHtml(site.courses[0].fullname),
    siteid: SITE_HOME,
    userid: user.id,
    username: user.username,
    fullname: fullName(user),
    firstname: user.firstname,
    lastname: user.lastname,
    userpictureurl: pictureUrl(user, { site, fileUrl }),
    lang: language,
    version: site.version,
    release: `${site.release} (Build: 20231009)`,
    functions: site.functionNames.map((name) => ({ name, version: site.version })),
    advancedfeatures: [
      'enablebadges',
      'enableblogs',
      'enablecompetencies',
      'enableglobalsearch',
      'usecomments',
      'usetags',
    ].map((name) => ({ name, value: 1 })),
    userissiteadmin: !!user.isAdmin,
    usercanmanageownfiles: true,
    userquota: USER_QUOTA,
    usermaxuploadfilesize: 10 * 1024 * 1024,
    userhomepage: 1,
    downloadfiles: 1,
    uploadfiles: 1,
    userprivateaccesskey: site.accounts.accessKeyOf(user),
    mobilecssurl: site.stylesUrl,
  })),
};
