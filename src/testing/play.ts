/// <reference types="zone.js" />
import {
  ChangeDetectorRef,
  createEnvironmentInjector,
  ElementRef,
  EnvironmentInjector,
  NgZone,
  type OnDestroy,
  runInInjectionContext,
  type Type,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { of } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import type { DemoSite } from '../../demo-site/site';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { EDITOR_SITE_SCHEMA } from '@/core/features/editor/services/editor-offline-db';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import type { CoreNavigationOptions, CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { logIn, playConnection, restartApp, useLoggedInSite } from './demo-site';

/**
 * A bad line breaks now and then, before or after the site has got the request, or something else answers for the site.
 */
export type PlayedLine = 'good' | 'bad' | 'none';

/** Something that somebody makes, such as a post or an answer. */
export interface PlayedWork {
  /**
   * What the site may have of it in the end; `undefined` stands for nothing. There is only one, unless somebody was told
   * that saving has failed.
   */
  accepted: (string | undefined)[];
}

/** How much of the log is shown when something is wrong. */
const LOG_LENGTH = 100;
const PATIENCE = 10_000;
/** What hotels, firewalls and broken servers answer in place of a site. */
const FOREIGN_ANSWERS = ['<html>Log in to this network</html>', '{}', '{"error":"blocked"}', '', 'null', '[]'];
/** Functions that may answer nothing, or an empty list. So the last three can't be told from their answers. */
const WITHOUT_ANSWER = /_delete_|_approve_|mod_assign_[ls]|xapi_get_state|update_user_preferences/;

/** Somebody who uses the app, the line, and what he has saved. */
export class Play {
  /** The account of this person. */
  readonly siteId = CoreSites.getCurrentSiteId();
  /** The parameters of the page that is created next. */
  params: Record<string, unknown> = {};
  /** The errors that the person was shown since the last step or `save`. */
  errors: string[] = [];
  /** The notices at the bottom of the screen since then. */
  toasts: string[] = [];
  /** Where the app has led to since then: the paths, or "back". */
  readonly visited: string[] = [];
  /** The parameters with which it has led to the last of them. */
  visitedParams: CoreNavigationParams = {};
  /** Answers the questions of dialogs; yes by default. */
  answer: (question: string) => boolean = () => true;

  private readonly works: PlayedWork[] = [];
  private readonly lines: string[] = [];
  private readonly pages: { page: object; injector: EnvironmentInjector }[] = [];
  private seed: number;
  private currentLine: PlayedLine = 'good';
  /** What was wrong first. The app may catch the error. */
  private failure?: Error;
  private attempts = 0;
  private words = 0;
  /** How many requests are still answered before the app ends. */
  private requestsLeft = Infinity;
  private whenEnded = Promise.withResolvers<void>();
  private running = new RunningApp();
  private readonly waitingTables: string[];

  private constructor(
    readonly demoSite: DemoSite,
    private readonly firstSeed: number,
    schemas: CoreSiteSchema[],
  ) {
    this.seed = firstSeed * 7919 + 13;
    this.waitingTables = [...new Set([...schemas.flatMap(({ unsent = [] }) => unsent), OUTBOX_TABLE_NAME])];
    const answer = demoSite.fetch.bind(demoSite);
    demoSite.fetch = (request) => this.fetch(request, answer);
  }

  static async begin(seed: number, username: string, schemas: CoreSiteSchema[]): Promise<Play> {
    const { demoSite } = await useLoggedInSite(username, {
      schemas: [...new Set([...COURSE_SCHEMAS, EDITOR_SITE_SCHEMA, USER_SITE_SCHEMA, ...schemas])],
    });
    const play = new Play(demoSite, seed, schemas);
    onTestFinished(() => play.running.end());
    return play;
  }

  // Chance

  /** A random number from 0 to `count` - 1. */
  pick(count: number): number {
    this.seed = (this.seed * 48271) % 2147483647;
    return this.seed % count;
  }

  pickFrom<T>(list: readonly T[]): T {
    return list[this.pick(list.length)];
  }

  /** Words that nobody has written before, with a sign that HTML writes in another way. */
  write(): string {
    return `words${++this.words} & more`;
  }

  // The world

  get line(): PlayedLine {
    return this.currentLine;
  }

  set line(line: PlayedLine) {
    this.currentLine = line;
    playConnection(line === 'none' ? 'none' : 'wifi');
  }

  passTime(seconds = 7): void {
    vi.setSystemTime(Date.now() + seconds * 1000);
  }

  /** Waits until the app has nothing more to ask the site. */
  async settle(): Promise<void> {
    for (let quiet = 0; quiet < 4; quiet = this.running.requests ? 0 : quiet + 1) await sleep(2);
  }

  async until(isReady: () => unknown, what = 'it is ready'): Promise<void> {
    const end = performance.now() + PATIENCE;
    while (!isReady()) {
      if (performance.now() > end) this.fail(`waits for ever until ${what}`);
      await sleep(1);
    }
  }

  /** Does something. Answers whether the app has ended meanwhile, as the system may do at any time. */
  async run(act: () => Promise<unknown>, ends: boolean, requests = 6): Promise<boolean> {
    this.errors = [];
    this.toasts = [];
    this.visited.length = 0;
    if (ends) this.requestsLeft = this.pick(requests);
    const acting = async (): Promise<void> => {
      try {
        if ((await act()) === false) this.log('  not possible');
        await this.settle();
      } catch (error) {
        this.fail(`threw ${(error as Error).stack}`);
      }
    };
    const hasEnded = await Promise.race([
      this.running.start(acting).then(() => ends),
      this.whenEnded.promise.then(() => true),
    ]);
    if (this.failure) throw this.failure;
    return hasEnded;
  }

  /** Ends the app in the middle of an act, as when the phone has no power any more. Nothing of the act goes on. */
  async end(): Promise<never> {
    this.whenEnded.resolve();
    return new Promise(() => undefined);
  }

  /** Starts the app again. Its pages are gone, and what it was doing hangs for ever. */
  async restart(): Promise<void> {
    this.requestsLeft = -1;
    await sleep(10); // what was being stored is stored
    this.running.end();
    this.running = new RunningApp();
    this.pages.length = 0;
    // the outbox tells by this what an earlier run has left there
    await (await CoreSites.getSiteDb(this.siteId)).updateRecords(OUTBOX_TABLE_NAME, { run: 1 });
    const { line } = this;
    this.line = 'good';
    this.requestsLeft = Infinity;
    this.whenEnded = Promise.withResolvers();
    const site = await restartApp();
    if (site.getId() !== this.siteId) await CoreSites.loadSite(this.siteId);
    this.line = line;
  }

  async withOtherAccount(act: () => Promise<unknown>): Promise<void> {
    const { line, siteId } = this;
    this.closeAll();
    this.line = 'good';
    await logIn(this.demoSite, 'mei');
    this.line = line;
    await act();
    await CoreSites.loadSite(siteId);
  }

  // What people see

  /** Watches the dialogs and the navigation. To be called whenever the app has started. */
  watch(): void {
    // such work ends with the app, too
    vi.spyOn(TestBed.inject(NgZone), 'runOutsideAngular').mockImplementation((act) => this.running.start(act));

    const dialogs = TestBed.inject(CoreDomUtilsProvider);
    const loading = { dismiss: () => Promise.resolve(), updateText: () => undefined, allowCancel: () => undefined };
    const ask = async (question?: string): Promise<never> => {
      this.log(`  asked: ${question}`);
      if (!this.answer(question ?? '')) throw new Error('The person says no');
      return undefined as never;
    };
    vi.spyOn(dialogs, 'showModalLoading').mockResolvedValue(loading as never);
    vi.spyOn(dialogs, 'startModalLoading').mockReturnValue(loading as never);
    vi.spyOn(dialogs, 'showConfirm').mockImplementation(ask);
    vi.spyOn(dialogs, 'showDeleteConfirm').mockImplementation(ask);
    vi.spyOn(dialogs, 'showToastWithOptions').mockImplementation(async ({ message }) => {
      this.toasts.push(String(message));
      return undefined as never;
    });
    vi.spyOn(dialogs, 'showErrorModal').mockImplementation(async (error) => {
      const message = String((error as Error | undefined)?.message ?? error);
      this.errors.push(message);
      this.log(`  error: ${message}`);
      return null;
    });
    vi.spyOn(dialogs, 'showAlertWithOptions').mockImplementation(async ({ message } = {}) =>
      this.fail(`was told: ${String(message)}`),
    );

    const navigator = TestBed.inject(CoreNavigatorService);
    const getParam = (name: string): never => this.params[name] as never;
    vi.spyOn(navigator, 'getRouteParam').mockImplementation(getParam);
    vi.spyOn(navigator, 'watchParams').mockReturnValue(of({}));
    const visit = async (path: string, { params = {} }: CoreNavigationOptions = {}): Promise<boolean> => {
      this.visited.push(path);
      this.visitedParams = params;
      return true;
    };
    vi.spyOn(navigator, 'navigate').mockImplementation(visit);
    vi.spyOn(navigator, 'navigateToSitePath').mockImplementation(visit);
    vi.spyOn(navigator, 'back').mockImplementation(async () => void (await visit('back')));
    vi.spyOn(navigator, 'backFrom').mockImplementation(async () => void (await visit('back')));
  }

  /**
   * Makes a page or a component without its template.
   *
   * @param properties Its inputs, and whatever its template would give it.
   * @param params The parameters of the page's address.
   */
  open<T extends object>(type: Type<T>, properties: object = {}, params: Record<string, unknown> = {}): T {
    this.params = params;
    const snapshot = { params, queryParams: {}, data: {}, url: [], pathFromRoot: [{ params, url: [] }] };
    const injector = createEnvironmentInjector(
      [
        {
          provide: ActivatedRoute,
          useValue: { snapshot, params: of(params), queryParams: of({}), data: of({}) },
        },
        { provide: ElementRef, useValue: new ElementRef(document.createElement('div')) },
        { provide: ChangeDetectorRef, useValue: { detectChanges: () => undefined, markForCheck: () => undefined } },
      ],
      TestBed.inject(EnvironmentInjector),
    );
    const page = Object.assign(
      runInInjectionContext(injector, () => new type()),
      properties,
    );
    this.pages.push({ page, injector });
    return page;
  }

  /** Leaves a page or removes a component. */
  close(page: object): void {
    const index = this.pages.findIndex((one) => one.page === page);
    if (index < 0) return;
    const [{ injector }] = this.pages.splice(index, 1);
    (page as Partial<OnDestroy>).ngOnDestroy?.();
    injector.destroy();
  }

  closeAll(): void {
    for (const { page } of [...this.pages].reverse()) this.close(page);
  }

  // What people make

  /** @param content What the site has of it at the beginning. */
  add(content?: string): PlayedWork {
    const work: PlayedWork = { accepted: [content] };
    this.works.push(work);
    return work;
  }

  /** The works that may be there, and are not deleted. */
  get existing(): PlayedWork[] {
    return this.certainFirst.filter(({ accepted }) => accepted.some((content) => content !== undefined));
  }

  /** What is certain comes first, as something else may have the same content, and what may be nothing comes last. */
  private get certainFirst(): PlayedWork[] {
    const mayLack = ({ accepted }: PlayedWork): number => Number(accepted.includes(undefined));
    return [...this.works].sort(
      (first, second) => mayLack(first) - mayLack(second) || first.accepted.length - second.accepted.length,
    );
  }

  /** The work that a page shows. Whatever it shows has to be what was saved last. */
  find(content: string): PlayedWork {
    return this.certainFirst.find(({ accepted }) => accepted.includes(content)) ?? this.fail(`shows "${content}"`);
  }

  /** Checks what a page shows, or what a form begins with. */
  expect(work: PlayedWork, content: string | undefined, where = 'a page'): void {
    if (!work.accepted.includes(content)) this.fail(`${where} has "${content}" in place of ${describe(work)}`);
  }

  /**
   * Saves or deletes something. If the person is told that this has failed, or the app ends, the site may have the new
   * content or that from before.
   *
   * @param content `undefined` when it is deleted. Several when a part of it was uncertain before, and isn't saved now.
   * @param act Answers false when it sees that nothing was saved.
   */
  async save(
    work: PlayedWork,
    content: string | PlayedWork['accepted'] | undefined,
    act: () => Promise<unknown>,
  ): Promise<boolean> {
    const contents = [content].flat();
    this.log(`  save ${describe({ accepted: contents })} in place of ${describe(work)}`);
    this.attempts++;
    this.errors = [];
    work.accepted = [...work.accepted, ...contents];
    const isSaved = (await act()) !== false && !this.errors.length;
    if (isSaved) work.accepted = contents;
    return isSaved;
  }

  /** How often somebody has tried to save something. */
  countAttempts(): number {
    return this.attempts;
  }

  /** After a sync on a good line, the site has what was saved last, and nothing waits or was refused. */
  async compare(onSite: string[]): Promise<void> {
    const db = await CoreSites.getSiteDb(this.siteId);
    for (const table of this.waitingTables) {
      const rows = await db.getAllRecords(table);
      if (rows.length) this.fail(`still waits in ${table}: ${JSON.stringify(rows)}`);
    }
    const refused = await CoreRefusedWork.getAll(this.siteId);
    if (refused.length) this.fail(`refused: ${JSON.stringify(refused)}`);

    const rest = [...onSite];
    for (const work of this.certainFirst) {
      const index = rest.findIndex((content) => work.accepted.includes(content));
      if (index < 0 && !work.accepted.includes(undefined)) this.fail(`the site lacks ${describe(work)}`, onSite);
      work.accepted = [index < 0 ? undefined : rest.splice(index, 1)[0]];
    }
    if (rest.length) this.fail(`the site also has ${JSON.stringify(rest)}`, onSite);
  }

  log(text: string): void {
    this.lines.push(text);
  }

  fail(reason: string, onSite?: string[]): never {
    const works = this.existing.map((work) => describe(work)).join('; ');
    const site = onSite ? `\nThe site has ${JSON.stringify(onSite)}` : '';
    this.failure ??= new Error(
      `Seed ${this.firstSeed}: ${reason}\n${this.lines.slice(-LOG_LENGTH).join('\n')}${site}\nExpected: ${works}`,
    );
    throw this.failure;
  }

  private async fetch(request: Request, answer: (request: Request) => Promise<Response>): Promise<Response> {
    if (this.requestsLeft-- <= 0) {
      // the app has ended, and never hears of it
      if (this.requestsLeft === -1 && this.pick(2)) await answer(request);
      this.whenEnded.resolve();
      return new Promise(() => undefined);
    }
    const { running } = this;
    running.requests++;
    const { received } = this.demoSite;
    const count = received.length;
    try {
      this.breakLine('    the request is lost');
      if (this.currentLine === 'bad' && !this.pick(10)) return await this.answerInPlaceOfSite(request);
      if (this.currentLine === 'bad') this.passTime(3); // the site gets it later than the device has stored it
      const response = await answer(request);
      const names = received.slice(count).map(({ name }) => name);
      this.breakLine(`    the answer is lost: ${names}`);
      this.log(`    ${names}`);
      return response;
    } finally {
      running.requests--;
    }
  }

  private async answerInPlaceOfSite(request: Request): Promise<Response> {
    const isPlain = WITHOUT_ANSWER.test(request.url + (await request.clone().text()));
    const answer = this.pickFrom(isPlain ? FOREIGN_ANSWERS.slice(0, -3) : FOREIGN_ANSWERS);
    this.log(`    something else answers: ${answer}`);
    return new Response(answer);
  }

  private breakLine(text: string): void {
    if (this.currentLine === 'good' || (this.currentLine === 'bad' && this.pick(5))) return;
    this.log(text);
    throw new TypeError('Failed to fetch');
  }
}

/** What the app does until it ends. Nothing of it goes on after that, or it would meet the next run of the app. */
class RunningApp {
  /** How many requests are on their way. Those of an app that has ended are never answered. */
  requests = 0;
  private hasEnded = false;
  private readonly zone = Zone.current.fork({
    name: 'app',
    onInvokeTask: (parent, _, target, task, applyThis, args?: unknown[]) =>
      this.hasEnded ? undefined : (parent.invokeTask(target, task, applyThis, args) as unknown),
  });

  start = <T>(act: () => T): T => this.zone.run(act);

  end(): void {
    this.hasEnded = true;
  }
}

const sleep = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

const describe = ({ accepted }: PlayedWork): string =>
  accepted.map((content) => (content === undefined ? 'nothing' : JSON.stringify(content))).join(' or ');
