import type { SiteUser } from './data/users';
import { SiteRefusal } from './refusal';

interface Token {
  user: SiteUser;
  privateToken: string;
  isExpired: boolean;
}

/** Who may come in: tokens of the app, keys that open one page, and sessions in browsers. */
export class SiteAccounts {
  private readonly tokens = new Map<string, Token>();
  private readonly autoLoginKeys = new Map<string, SiteUser>();
  private readonly sessions = new Map<string, SiteUser>();

  constructor(private readonly users: () => SiteUser[]) {}

  /**
   * @param mayLogIn Lets people in in spite of their problem.
   * @throws SiteRefusal With the code that the app is to react to.
   */
  checkPassword(username: string, password: string, mayLogIn?: (user: SiteUser) => boolean): SiteUser {
    const user = this.find(username);
    if (!user || user.password !== password) throw new SiteRefusal('invalidlogin', 'Invalid login, please try again');
    if (user.loginProblem && !mayLogIn?.(user)) throw new SiteRefusal(user.loginProblem, 'You can\'t log in here at the moment');
    return user;
  }

  /** A new pair of tokens for a user. */
  createTokens(username: string): { token: string; privatetoken: string } {
    const user = this.find(username);
    if (!user) throw new SiteRefusal('invalidrecord', `There is no user "${username}"`);

    const token = secret();
    const privateToken = secret();
    this.tokens.set(token, { user, privateToken, isExpired: false });
    return { token, privatetoken: privateToken };
  }

  /** @throws SiteRefusal When the token doesn't count. */
  userOfToken(token: unknown): SiteUser {
    const found = this.tokens.get(String(token));
    if (!found) throw new SiteRefusal('tokeninvalid', 'Invalid token');
    if (found.isExpired) throw new SiteRefusal('tokenexpired', 'Token expired');
    return found.user;
  }

  expireTokens(): void {
    this.tokens.forEach((token) => token.isExpired = true);
  }

  /** A key that logs a browser in, once. */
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

  /** @returns What the browser keeps as its cookie. */
  startSession(user: SiteUser): string {
    const session = secret();
    this.sessions.set(session, user);
    return session;
  }

  userOfSession(session: string | undefined): SiteUser | undefined {
    return this.sessions.get(session ?? '');
  }

  /** The key that opens the user's files without a token. */
  accessKeyOf(user: SiteUser): string {
    return `key${user.id}${user.username}`;
  }

  private find(username: string): SiteUser | undefined {
    return this.users().find((user) => user.username === username.toLowerCase());
  }
}

function secret(): string {
  return crypto.getRandomValues(new Uint8Array(16)).reduce((text, byte) => text + byte.toString(16).padStart(2, '0'), '');
}
