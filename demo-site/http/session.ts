import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';

const COOKIE = 'kestrosession';

/** Who is logged in in this browser. */
export function sessionUser(site: DemoSite, request: Request): SiteUser | undefined {
  const cookie = new RegExp(`${COOKIE}=(\\w+)`).exec(request.headers.get('Cookie') ?? '');
  return site.accounts.userOfSession(cookie?.[1]);
}

/** The header that logs a browser in. It also works in a frame of the app, which is of another site. */
export function sessionCookie(site: DemoSite, user: SiteUser): Record<string, string> {
  return { 'Set-Cookie': `${COOKIE}=${site.accounts.startSession(user)}; Path=/; HttpOnly; Secure; SameSite=None; Partitioned` };
}
