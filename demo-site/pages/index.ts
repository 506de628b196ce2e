import { AUTO_LOGIN_PATH, LAUNCH_PATH, SUPPORT_PAGE_PATH } from '@/protocol';
import { escape } from '../escape';
import { html, readFields } from '../http/messages';
import { sessionUser } from '../http/session';
import type { DemoSite } from '../site';
import { SWITCH_PHASE_PATH } from '../workshops/plan';
import { switchPhase } from '../workshops/switch-phase';
import { changePassword, editProfile, forgotPassword, support } from './account';
import { captcha } from './captcha';
import { h5pPlayer } from './h5p';
import { autoLogin, launch, logIn } from './login';
import { meetingRoom, playback, tool } from './outside';
import { layOut, type Page, type PageContent, type Visit } from './page';

/** The URL scheme in the configuration of the app. */
const APP_SCHEME = 'didavivirevad';

/** Pages that can be opened without logging in. */
const OPEN_PAGES: Record<string, Page> = {
  [AUTO_LOGIN_PATH]: autoLogin,
  [SUPPORT_PAGE_PATH]: support,
  '/login/forgot_password.php': forgotPassword,
  '/login/signup.php': () => ({ title: 'New account', body: '<p>This site takes new people in through the app.</p>' }),
  '/login/verify_age_location.php': () => ({
    title: 'Age and location',
    body: '<p>Ask somebody who looks after you to write to us.</p>',
  }),
  '/webservice/recaptcha.php': captcha,
  '/h5p/embed.php': h5pPlayer,
  '/mod/lti/tool.php': tool,
  '/mod/bigbluebuttonbn/room.php': meetingRoom,
};

/** Pages for users who are logged in. Others see the login page first. */
const PAGES: Record<string, Page> = {
  [LAUNCH_PATH]: launch,
  '/login/change_password.php': changePassword,
  '/user/edit.php': editProfile,
  '/mod/bigbluebuttonbn/playback.php': playback,
  [SWITCH_PHASE_PATH]: switchPhase,
  '/user/preferences.php': () => ({ title: 'Preferences', body: '<p><a href="/user/edit.php">Edit profile</a></p>' }),
};

export async function answerPage(site: DemoSite, request: Request, url: URL): Promise<Response> {
  const visit = {
    site,
    url,
    user: sessionUser(site, request),
    form: request.method === 'POST' ? await readFields(request) : undefined,
  };
  const openPage = OPEN_PAGES[url.pathname];
  if (!openPage && !visit.user) return logIn(visit);

  const answer = (openPage ?? PAGES[url.pathname] ?? anyPage)(visit);
  return answer instanceof Response ? answer : html(layOut(visit, answer));
}

/**
 * Stands for all pages that this site doesn't have, such as courses and activities. It offers to open them in the app.
 */
const anyPage: Page = (visit): PageContent => {
  const { site, url } = visit;
  const id = Number(url.searchParams.get('id'));
  const course = url.pathname.startsWith('/course/')
    ? site.courses.find((candidate) => candidate.id === id)
    : undefined;
  const sections = url.pathname.startsWith('/mod/') ? site.courses.flatMap((candidate) => candidate.sections) : [];
  return {
    title:
      course?.fullname ??
      sections.flatMap(({ modules }) => modules).find((module) => module.id === id)?.name ??
      'Welcome',
    body: `${course?.summary ?? ''}<p>This page belongs to the site. There is more to see ${linkToApp(visit, 'in the app')}.</p>`,
  };
};

/** A link that opens the same page in the app, with the account that is logged in here. */
function linkToApp({ url, user }: Visit, text: string): string {
  const page = new URL(url);
  page.username = user?.username ?? '';
  return `<a href="${escape(`${APP_SCHEME}://link=${page.href}`)}" onclick="kestroApp.open(this.href); return false">${text}</a>`;
}
