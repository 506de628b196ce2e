import {
  BATCH_FUNCTION,
  FILE_PATH,
  FILE_URL_SETTING,
  FILTER_SETTING,
  type FormRecord,
  type FormValue,
  hasRefusedCharacters,
  LANGUAGE_SETTING,
  MAINTENANCE_CODE,
  NO_SESSION_FIELD,
  SERVICES_OFF_CODE,
  SETTING_PREFIX,
  TOKEN_FIELD,
  TOKEN_FILE_PATH,
} from '@/protocol';
import { SiteAccounts } from './accounts';
import { courses, type SiteCourse, type SiteModule, type SiteSection } from './data/courses';
import { crowdMember } from './data/crowd';
import { files, type SiteFiles } from './data/files';
import { type SiteUser, users } from './data/users';
import type { CallContext } from './function';
import { FUNCTIONS } from './functions';
import { answerRequest } from './http/answer';
import { STYLES_PATH } from './http/theme';
import { answerOrRefusal, missingRecord, SiteRefusal } from './refusal';
import { SiteSwitches } from './switches';
import { filterTexts } from './text-filter';

/** A call that the site has received, for checks in tests. */
export interface ReceivedCall {
  name: string;
  /** The parameters of the function, without the settings of the call. All values are texts. */
  params: FormRecord;
  /** Name of the user. Missing for functions without a token. */
  user?: string;
  language?: string;
  batched: boolean;
}

/** Functions that are never refused because of the state of an account, as users need them to correct that state. */
const ALWAYS_ALLOWED = new Set([
  BATCH_FUNCTION,
  'core_webservice_get_site_info',
  'tool_mobile_get_config',
  'tool_mobile_get_autologin_key',
  'core_user_agree_site_policy',
]);

/** The only function that also answers during maintenance, as its answer contains the message about it. */
const PUBLIC_CONFIG_FUNCTION = 'tool_mobile_get_public_config';

/**
 * A site that is completely in memory. It can run in a server as well as in a page. It checks all calls strictly, so
 * that mistakes of the app are found in tests.
 */
export class DemoSite extends SiteSwitches {
  /** Origins of the app. Pages of the site only communicate with these. */
  appOrigins: string[] = [];
  readonly accounts = new SiteAccounts(() => this.users);
  /** All calls so far, the oldest one first. A batch comes after the calls that it contains. */
  readonly received: ReceivedCall[] = [];
  private readonly states = new Map<() => object, object>();
  private lastId = 100_000;

  constructor(public url = 'https://demo.example') {
    super();
  }

  /** Data of one type, for example all messages. They are created at the first call and kept from then on. */
  state<T extends object>(create: () => T): T {
    if (!this.states.has(create)) this.states.set(create, create());
    return this.states.get(create) as T;
  }

  /** The number of a new thing. Nothing else gets it, also when that thing is deleted. */
  newId(): number {
    return ++this.lastId;
  }

  get users(): SiteUser[] {
    return this.state(users);
  }

  get courses(): SiteCourse[] {
    return this.state(courses);
  }

  get files(): SiteFiles {
    return this.state(files);
  }

  /** @throws SiteRefusal If there is no such user. */
  user(idOrName: number | string): SiteUser {
    const user =
      this.users.find(({ id, username }) => id === idOrName || username === idOrName) ?? crowdMember(idOrName);
    if (!user) throw missingRecord('user');
    return user;
  }

  /** Makes the next call fail. With a function name, the next call of that function. */
  failNext(errorcode: string, options: { functionName?: string; message?: string; exception?: string } = {}): void {
    const { functionName, message, exception } = options;
    this.failures.push({ refusal: new SiteRefusal(errorcode, message, exception), functionName });
  }

  /** Answers a request. Rejects if the site is switched to offline, like `fetch` without a connection. */
  fetch(request: Request): Promise<Response> {
    return answerRequest(this, request);
  }

  /** Answers a call with a token. The result is data or an error. */
  call(name: string, fields: FormRecord): unknown {
    return answerOrRefusal(() => this.run(name, fields, this.accounts.userOfToken(fields[TOKEN_FIELD])));
  }

  /** Answers a call of a function that needs no token. */
  callOpen(name: string, { [NO_SESSION_FIELD]: noSession, ...params }: FormRecord): unknown {
    return answerOrRefusal(() => {
      const openFunction = this.find(name);
      if (!openFunction.isOpen) throw new SiteRefusal('servicerequireslogin', 'This function needs a token');
      if (this.forcesLogin && !noSession)
        throw new SiteRefusal('codingerror', 'Coding error detected', 'coding_exception');

      this.received.push({ name, params, batched: false });
      this.throwFailure(name);
      return openFunction.run(params, { site: this });
    });
  }

  /** @throws SiteRefusal If the call is refused. */
  run(name: string, fields: FormRecord, user: SiteUser, batched = false): unknown {
    const [params, settings] = separate(fields);
    const siteFunction = this.find(name);
    const answerAll = (): unknown => {
      this.throwFailure(name);
      if (user.sessionProblem && !ALWAYS_ALLOWED.has(name))
        throw new SiteRefusal(user.sessionProblem, 'Something has to be done first');
      if (!this.storesEveryCharacter && hasRefusedCharacters(JSON.stringify(params))) {
        throw new SiteRefusal('dmlwriteexception', 'Error writing to database', 'dml_write_exception');
      }
      const context = this.contextOf(user, settings);
      const answer = siteFunction.run(params, context);
      return isOn(settings[FILTER_SETTING]) ? filterTexts(name, answer, context.language) : answer;
    };

    try {
      return answerAll();
    } finally {
      if (this.breaksAfter === name) Object.assign(this, { breaksAfter: undefined, offline: true });
      this.received.push({
        name,
        params,
        user: user.username,
        language: settings[LANGUAGE_SETTING] as string | undefined,
        batched,
      });
    }
  }

  /** @throws SiteRefusal If there is no such course module. */
  module(id: number): { course: SiteCourse; section: SiteSection; module: SiteModule } {
    for (const course of this.courses) {
      for (const section of course.sections) {
        const module = section.modules.find((candidate) => candidate.id === id);
        if (module) return { course, section, module };
      }
    }
    throw new SiteRefusal('invalidcoursemodule', 'Invalid course module ID');
  }

  /** The time of the site's clock, in milliseconds. */
  now(): number {
    return Date.now() + this.clockAhead;
  }

  get stylesUrl(): string {
    return this.styles ? this.url + STYLES_PATH : '';
  }

  /** Names of all functions that the app can call with a token. */
  get functionNames(): string[] {
    const names = Object.keys(FUNCTIONS).filter((name) => !this.missingFunctions.has(name));
    return [...names, ...this.furtherFunctions];
  }

  private find(name: string) {
    this.checkOpen(name);
    if (!Object.hasOwn(FUNCTIONS, name) || this.missingFunctions.has(name)) {
      throw new SiteRefusal('invalidrecord', `Can't find the function ${name}`, 'dml_missing_record_exception');
    }
    return FUNCTIONS[name];
  }

  /** @throws SiteRefusal If the site is in maintenance. */
  checkOpen(name?: string): void {
    if (this.maintenance !== undefined && name !== PUBLIC_CONFIG_FUNCTION) {
      throw new SiteRefusal(MAINTENANCE_CODE, 'The site is undergoing maintenance');
    }
    if (!this.webServices)
      throw new SiteRefusal(SERVICES_OFF_CODE, 'Web services must be enabled in Advanced features.');
  }

  private throwFailure(name: string): void {
    const index = this.failures.findIndex(({ functionName }) =>
      functionName ? functionName === name : name !== BATCH_FUNCTION,
    );
    if (index >= 0) throw this.failures.splice(index, 1)[0].refusal;
  }

  private contextOf(user: SiteUser, settings: FormRecord): CallContext {
    const forApp = isOn(settings[FILE_URL_SETTING]);
    return {
      site: this,
      user,
      fileUrl: (path) =>
        this.url + (forApp ? TOKEN_FILE_PATH : FILE_PATH) + path.split('/').map(encodeURIComponent).join('/'),
      language: String(settings[LANGUAGE_SETTING] ?? 'en'),
    };
  }
}

/** Batches have their settings as numbers. */
const isOn = (setting?: FormValue): boolean => setting === 'true' || setting === '1';

/** Separates the parameters of a function from the settings of the call. */
function separate(fields: FormRecord): [params: FormRecord, settings: FormRecord] {
  const isSetting = ([name]: [string, FormValue]): boolean => name.startsWith(SETTING_PREFIX);
  const entries = Object.entries(fields).filter(([name]) => name !== TOKEN_FIELD);
  return [
    Object.fromEntries(entries.filter((entry) => !isSetting(entry))),
    Object.fromEntries(entries.filter(isSetting)),
  ];
}
