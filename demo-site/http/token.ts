/*
 * Exchanges a user name and a password for tokens. The fields can come from the address or the
 * body, and a refusal on the way becomes an ordinary JSON answer with status 200, while other
 * errors go on to the caller.
 */
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';
import { json, readFields } from './messages';

const SERVICE = 'kestro_mobile_app';

/** Sends a token for a user name and a password. Errors have another form here than in web service functions. */
export async function answerToken(site: DemoSite, request: Request): Promise<Response> {
  const fields = await readFields(request);
  try {
    return json(giveToken(site, fields));
  } catch (error) {
    if (!(error instanceof SiteRefusal)) throw error;
    return json({ error: error.message, errorcode: error.errorcode });
  }
}

function giveToken(site: DemoSite, fields: URLSearchParams): { token: string; privatetoken: string } {
  site.checkOpen();
  const [username, password, service] = ['username', 'password', 'service'].map((name) => fields.get(name));
  if (!username || !password || !service)
    throw new SiteRefusal('missingparam', 'A required parameter (username) was missing');
  if (service !== SERVICE) throw new SiteRefusal('servicenotavailable', "The web service isn't available");

  // Spaces around the name are dropped, but the password is checked exactly as it was sent.
  return site.accounts.createTokens(site.accounts.checkPassword(username.trim(), password).username);
}
