import { CONFIG_TABLE_NAME, WS_CACHE_TABLE_NAME } from '@/core/services/sites/schema';
import { CoreUtils } from '@/core/services/utils';
import { afterFirstContent, awaitsFirstContent } from '@/core/singletons/first-content';
import type { CoreSite } from './site';
import type { CoreSiteWSCacheRecord } from './types';

/** Name of a value that is stored for the site: the ids and keys of the answers, as JSON. */
const LIST = 'firstAnswers';

/** In the order in which a query for one key answers them, as the first one counts when there are several. */
const QUERY = `
  WITH list AS (SELECT value FROM json_each((SELECT value FROM ${CONFIG_TABLE_NAME} WHERE name = '${LIST}')))
  SELECT * FROM ${WS_CACHE_TABLE_NAME} WHERE id IN list OR key IN list ORDER BY rowid
`;

/**
 * The stored answers that the first page after a start needs. They are read together, before there is a page, as each
 * start asks for nearly the same. Otherwise, the page would wait for the database several times, and each time the
 * browser would do other work first.
 */
export class CoreSiteFirstAnswers {
  private known = new Set<string>();
  private answers: CoreSiteWSCacheRecord[] = [];
  /** What has been asked for since the start. Unset when the first page is there. */
  private asked?: Set<string>;

  constructor(private readonly site: CoreSite) {}

  /** Reads what the last start has needed. Never rejects. */
  async load(): Promise<void> {
    if (!awaitsFirstContent()) return;
    this.asked = new Set();
    // fails if the account is gone by then
    void CoreUtils.ignoreErrors(afterFirstContent().then(() => this.end()));
    try {
      const [list, answers] = await Promise.all([
        this.site.getLocalSiteConfig(LIST, '[]'),
        this.site.getDb().getRecordsSql<CoreSiteWSCacheRecord>(QUERY),
      ]);
      if (!this.asked) return;
      this.known = new Set(JSON.parse(list) as string[]);
      this.answers = answers;
    } catch {
      // a new account has no tables yet
    }
  }

  /** All answers with an id or a key. Undefined when only the database knows them. */
  find(column: 'id' | 'key', value: string): CoreSiteWSCacheRecord[] | undefined {
    this.asked?.add(value);
    return this.known.has(value) ? this.answers.filter((answer) => answer[column] === value) : undefined;
  }

  /** To be called before stored answers change. */
  forget(): void {
    this.known.clear();
    this.answers = [];
  }

  /** Stores what this start has needed, unless the last one has needed all of that, too. */
  private async end(): Promise<void> {
    const asked = [...(this.asked ?? [])];
    this.asked = undefined;
    this.forget();
    if (!asked.length) return;
    const last = JSON.parse(await this.site.getLocalSiteConfig(LIST, '[]')) as string[];
    if (asked.some((value) => !last.includes(value))) await this.site.setLocalSiteConfig(LIST, JSON.stringify(asked));
  }
}
