import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';

const COOKIE = 'kestrosession';

/** The user who is logged in with this browser. */
export function sessionUser(site: DemoSite, request: Request): SiteUser | undefined {
  const cookie = new RegExp(`${COOKIE}=(\\w+)`).exec(request.headers.get('Cookie') ?? '');
  return site.accounts.userOfSession(cookie?.[1]);
}

/** The header for the session cookie. It also works when the app shows the page in a frame. */
export function sessionCookie(site: DemoSite, user: SiteUser): Record<string, string> {
  return {
    'Set-Cookie': `${COOKIE}=${site.accounts.startSession(user)}; Path=/; HttpOnly; Secure; SameSite=None; Partitioned`,
  };
}
