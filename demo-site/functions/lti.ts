/*
 * Lists the lti activities and gives the app what it needs to launch one: an endpoint and form
 * fields about the user, course and module.
 */
import { byCourses, enterActivity, view } from '../activities';
import { fullName } from '../data/users';
import { type SiteFunctions, siteFunction } from '../function';
import { int } from '../parameters';

export const lti: SiteFunctions = {
  mod_lti_get_ltis_by_courses: byCourses('lti', 'ltis', () => ({
    showtitlelaunch: false,
    showdescriptionlaunch: false,
  })),

  mod_lti_get_tool_launch_data: siteFunction({ toolid: int }, ({ toolid }, context) => {
    const { course, module } = enterActivity('lti', toolid, context);
    const { site, user } = context;
    // The course title goes out with a bare & and <, so whoever puts these values into HTML must
    // escape them.
    const fields = {
      lis_person_name_full: fullName(user),
      context_title: `${course.fullname} & <more>`,
      resource_link_title: module.name,
      oauth_nonce: String(Date.now()),
      ext_submit: 'Go on',
    };
    // An endpoint in the module's record wins over the site's own page.
    return {
      endpoint: module.record?.['endpoint'] ?? `${site.url}/mod/lti/tool.php`,
      parameters: Object.entries(fields).map(([name, value]) => ({ name, value })),
      warnings: [],
    };
  }),

  mod_lti_view_lti: view('lti', 'ltiid'),
};
