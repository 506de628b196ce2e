import type { SiteUser } from './data/users';
import { SiteRefusal } from './refusal';

interface Token {
  user: SiteUser;
  privateToken: string;
  isExpired: boolean;
}

/** Checks who can use the site: tokens of the app, keys that open a single page, and sessions of browsers. */
export class SiteAccounts {
  private readonly tokens = new Map<string, Token>();
  private readonly autoLoginKeys = new Map<string, SiteUser>();
  private readonly sessions = new Map<string, SiteUser>();

  constructor(private readonly users: () => SiteUser[]) {}

  /**
   * @param mayLogIn Whether users can log in although their account has a problem.
   * @throws SiteRefusal With the error code for the problem.
   */
  checkPassword(username: string, password: string, mayLogIn?: (user: SiteUser) => boolean): SiteUser {
    const user = this.find(username);
    if (!user || user.password !== password) throw new SiteRefusal('invalidlogin', 'Invalid login, please try again');
    if (user.loginProblem && !mayLogIn?.(user))
      throw new SiteRefusal(user.loginProblem, "You can't log in here at the moment");
    return user;
  }

  /** Creates new tokens for a user. */
  createTokens(username: string): { token: string; privatetoken: string } {
    const user = this.find(username);
    if (!user) throw new SiteRefusal('invalidrecord', `There is no user "${username}"`);

    const token = secret();
    const privateToken = secret();
    this.tokens.set(token, { user, privateToken, isExpired: false });
    return { token, privatetoken: privateToken };
  }

  /** @throws SiteRefusal If the token is not valid. */
  userOfToken(token: unknown): SiteUser {
    const found = this.tokens.get(String(token));
    if (!found) throw new SiteRefusal('tokeninvalid', 'Invalid token');
    if (found.isExpired) throw new SiteRefusal('tokenexpired', 'Token expired');
    return found.user;
  }

  expireTokens(): void {
    this.tokens.forEach((token) => (token.isExpired = true));
  }

  /** Creates a key with which a browser can log in once. */
  createAutoLoginKey(user: SiteUser, privateToken: string): string {
    const owns = [...this.tokens.values()].some((token) => token.user === user && token.privateToken === privateToken);
    if (!owns) throw new SiteRefusal('invalidprivatetoken', 'Invalid private token');

    const key = secret();
    this.autoLoginKeys.set(key, user);
    return key;
  }

  useAutoLoginKey(key: string, userId: number): SiteUser | undefined {
    const user = this.autoLoginKeys.get(key);
    this.autoLoginKeys.delete(key);
    return user?.id === userId ? user : undefined;
  }

  /** @returns Value of the cookie for the session. */
  startSession(user: SiteUser): string {
    const session = secret();
    this.sessions.set(session, user);
    return session;
  }

  userOfSession(session: string | undefined): SiteUser | undefined {
    return this.sessions.get(session ?? '');
  }

  /** The key that opens the files of a user without a token. */
  accessKeyOf(user: SiteUser): string {
    return `key${user.id}${user.username}`;
  }

  private find(username: string): SiteUser | undefined {
    return this.users().find((user) => user.username === username.toLowerCase());
  }
}

function secret(): string {
  return crypto
    .getRandomValues(new Uint8Array(16))
    .reduce((text, byte) => text + byte.toString(16).padStart(2, '0'), '');
}
