import { Md5 } from 'ts-md5';
import { escape } from '../escape';
import { html } from '../http/messages';
import { sessionCookie } from '../http/session';
import { SiteRefusal } from '../refusal';
import { field, form, layOut, type Page, type Visit } from './page';

/** Asks for user name and password, and then shows the requested page. */
export function logIn(visit: Visit): Response {
  const { site, url, form: sent } = visit;
  let problem = '';
  if (sent?.has('username')) {
    try {
      // expired passwords are accepted here, as users can only change them after logging in
      const user = site.accounts.checkPassword(
        sent.get('username')!,
        sent.get('password') ?? '',
        ({ loginProblem }) => loginProblem === 'forcepasswordchangenotice',
      );
      return new Response(null, { status: 303, headers: { Location: url.href, ...sessionCookie(site, user) } });
    } catch (error) {
      if (!(error instanceof SiteRefusal)) throw error;
      problem = `<p class="alert" role="alert">${escape(error.message)}</p>`;
    }
  }
  const fields =
    field('username', 'Username', 'autocapitalize="none" autocomplete="username" required') +
    field('password', 'Password', 'type="password" autocomplete="current-password" required');
  const help = '<p><a href="/login/forgot_password.php">Forgotten password?</a></p>';
  return html(layOut(visit, { title: 'Log in', body: problem + form(fields, 'Log in') + help }));
}

/** Opens a page and logs the user in with a key. The app uses this to open pages in a browser. */
export const autoLogin: Page = (visit) => {
  const {
    site,
    url: { searchParams },
  } = visit;
  const user = site.accounts.useAutoLoginKey(searchParams.get('key') ?? '', Number(searchParams.get('userid')));
  const target = searchParams.get('urltogo') ?? '';
  if (!target.startsWith(`${site.url}/`))
    return { title: 'This link leads elsewhere', body: '<p>It was not followed.</p>' };

  return new Response(null, { status: 303, headers: { Location: target, ...(user ? sessionCookie(site, user) : {}) } });
};

/** Sends the tokens of the user to the app, which has opened this page in a browser for the login. */
export const launch: Page = ({ site, url: { searchParams }, user }) => {
  const passport = searchParams.get('passport');
  const scheme = searchParams.get('urlscheme') ?? '';
  if (!user || !passport || !/^[a-z][\w+.-]*$/i.test(scheme)) {
    return { title: 'The app could not be opened', body: '<p>Go back to the app and try again.</p>' };
  }

  const { token, privatetoken } = site.accounts.createTokens(user.username);
  const signature = Md5.hashStr(site.url + passport);
  const address = `${scheme}://token=${btoa([signature, token, privatetoken].join(':::'))}`;
  return {
    title: 'You are logged in',
    body: `<p>If the app does not open by itself, <a id="launch" href="${escape(address)}">open the app</a>.</p>
      <script>addEventListener('load', () => kestroApp.open(document.getElementById('launch').href))</script>`,
  };
};
