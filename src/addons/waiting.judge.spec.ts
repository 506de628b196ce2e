/// <reference types="vite/types/importMeta.d.ts" />
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreSettingsHelper } from '@/core/features/settings/services/settings-helper';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreRefusedWork, CoreRefusedWorkProvider } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { type CoreSyncRecord, SYNC_TABLE_NAME } from '@/core/services/sync/schema';
import { CoreTextUtils } from '@/core/services/text-utils';
import { BATCH_FUNCTION } from '@/protocol';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { SiteRefusal } from '../../demo-site/refusal';
import type { DemoSite } from '../../demo-site/site';
import { CHANGES, HANDLERS, PLAYED_CHANGES, SCHEMAS } from './testing';

/** Whose work it is, and the site. */
interface Scene {
  user: string;
  demoSite: DemoSite;
  /** Set when the site refuses some calls. */
  refuses?: (functionName: string) => SiteRefusal | undefined;
}

/** What can happen while work waits on the device. */
interface Happening {
  begin(scene: Scene): unknown;
  /** For what is over after a while. Then everything has to arrive. */
  end?(scene: Scene): unknown;
  /** Whether the site answers the same to what has no answer, such as deletions. These can't know that it wasn't the site. */
  isLikeNoAnswer?: true;
  /** Whether everything has to arrive all the same. */
  isHarmless?: true;
  /** Whether this is also played in the tests, and not only by hand: `VITE_SEEDS=all npm run unit -- <file>`. */
  isCommon?: true;
}

const COURSE = 90;
/**
 * The defaults stand before the spread, so a change can bring its own `user` or `words`. The index
 * runs over both lists and keeps the texts apart: `own1words` is no part of `own11words`, so the
 * search for kept texts below can't take one for the other.
 */
const WORK = [...CHANGES, ...PLAYED_CHANGES].map((change, index) => ({
  user: 'aino',
  words: `own${index}words`,
  ...change,
}));
const WRITES = new Set(WORK.map(({ name }) => name));

const courseIn = ({ demoSite }: Scene) => demoSite.courses.find(({ id }) => id === COURSE)!;
/**
 * `cmId` may be absent, one id or a list, and `flatMap` takes all three. The set matters when
 * activities are deleted: a second turn for the same module would get -1 from `indexOf`, and
 * `splice(-1, 1)` would then remove the last module of the section.
 */
const activitiesIn = ({ demoSite }: Scene) =>
  [...new Set(WORK.flatMap(({ cmId = [] }) => cmId))].map((id) => demoSite.module(id));
/**
 * Takes the user out of both roles before adding the new ones, so that nobody is listed twice.
 * Without `newRoles`, the user is simply off the course.
 */
const leaveCourse = (scene: Scene, ...newRoles: ('students' | 'teachers')[]): void => {
  const course = courseIn(scene);
  for (const role of ['students', 'teachers'] as const)
    course[role] = [
      ...course[role].filter((name) => name !== scene.user),
      ...(newRoles.includes(role) ? [scene.user] : []),
    ];
};
/**
 * Only sets `scene.refuses`, which the replaced `demoSite.run` asks at each call. There is no
 * `end`, so the refusal lasts, and the test accepts work that is told as refused.
 */
const refuse = (errorcode: string, exception?: string): Happening => ({
  begin: (scene) =>
    (scene.refuses = (name) =>
      WRITES.has(name) ? new SiteRefusal(errorcode, `${name} is refused`, exception) : undefined),
});
const answerInPlaceOfSite = (rubbish: string): Happening => ({
  async begin({ demoSite }) {
    // each call is answered by itself, as nobody takes such a text for the answer to several
    demoSite.missingFunctions.add(BATCH_FUNCTION);
    // Has to come before `rubbish` is set, as the app needs a real answer here to learn that the
    // function is missing.
    await CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId());
    demoSite.rubbish = rubbish;
  },
  end: ({ demoSite }) => Object.assign(demoSite, { rubbish: undefined }),
});
const deleteStorage = async (): Promise<void> => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm').mockResolvedValue(undefined);
  await CoreSettingsHelper.deleteSiteStorage('Site', CoreSites.getCurrentSiteId());
};

const HAPPENINGS: Record<string, Happening> = {
  'nothing happens': { isHarmless: true, begin: () => undefined },
  'the activities are closed': refuse('expired'),
  'the right to do it is gone': { isCommon: true, ...refuse('nopermissions', 'required_capability_exception') },
  'the site does not understand it': refuse('invalidparameter', 'invalid_parameter_exception'),
  'the activities are deleted': {
    begin: (scene) =>
      activitiesIn(scene).forEach(({ section, module }) => section.modules.splice(section.modules.indexOf(module), 1)),
  },
  'the activities are hidden for a while': {
    isCommon: true,
    begin: (scene) => activitiesIn(scene).forEach(({ module }) => (module.isHidden = true)),
    end: (scene) => activitiesIn(scene).forEach(({ module }) => (module.isHidden = false)),
  },
  'the course is deleted': {
    begin: (scene) => scene.demoSite.courses.splice(scene.demoSite.courses.indexOf(courseIn(scene)), 1),
  },
  'somebody is off the course': { begin: (scene) => leaveCourse(scene) },
  'a student becomes a teacher, and a teacher a student': {
    // The argument is worked out before `leaveCourse` changes the lists, so it still sees the old
    // role.
    begin: (scene) => leaveCourse(scene, courseIn(scene).teachers.includes(scene.user) ? 'students' : 'teachers'),
  },
  'the site is in maintenance': {
    begin: ({ demoSite }) => Object.assign(demoSite, { maintenance: 'Soon' }),
    end: ({ demoSite }) => Object.assign(demoSite, { maintenance: undefined }),
  },
  'a hotel answers': answerInPlaceOfSite('<html>Log in to this network</html>'),
  'nothing is answered': { isLikeNoAnswer: true, ...answerInPlaceOfSite('') },
  'null is answered': { isLikeNoAnswer: true, ...answerInPlaceOfSite('null') },
  'an empty list is answered': { isCommon: true, isLikeNoAnswer: true, ...answerInPlaceOfSite('[]') },
  'an empty object is answered': answerInPlaceOfSite('{}'),
  'the site fails to answer questions': {
    // The reverse of `refuse`: the writes still get through, while other functions fail, apart
    // from those of `tool_mobile`. A piece that has to ask something before it is sent may
    // therefore wait until `end`.
    begin: (scene) =>
      (scene.refuses = (name) =>
        WRITES.has(name) || name.startsWith('tool_mobile')
          ? undefined
          : new SiteRefusal('generalexceptionmessage', 'Exception - Call to a member function on null')),
    end: (scene) => (scene.refuses = undefined),
  },
  'somebody else uses the device': { isHarmless: true, begin: ({ demoSite }) => logIn(demoSite, 'mei') },
  'nobody is logged in': { isCommon: true, isHarmless: true, begin: () => CoreSites.logout() },
  'the session ends': {
    begin: ({ demoSite }) => demoSite.accounts.expireTokens(),
    end: ({ demoSite, user }) => logIn(demoSite, user),
  },
  'the site is updated, and lacks the functions for a while': {
    async begin({ demoSite }) {
      WRITES.forEach((name) => demoSite.missingFunctions.add(name));
      await CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId());
    },
    async end({ demoSite }) {
      demoSite.missingFunctions.clear();
      await CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId());
    },
  },
  'the storage is deleted': { isHarmless: true, begin: deleteStorage },
};

const isByHand = !!import.meta.env['VITE_SEEDS'];
const GAMES = Object.entries(HAPPENINGS)
  .filter(([, { isCommon }]) => isCommon || isByHand)
  .flatMap(([what, happening]) =>
    [...new Set(WORK.map(({ user }) => user))].map((user) => ({ what, user, ...happening })),
  );

test.each(GAMES)('what waits arrives, goes on waiting or is told as refused: $what ($user)', async (game) => {
  const { user, begin, end, isHarmless, isLikeNoAnswer } = game;
  const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
  const scene: Scene = { user, demoSite };
  // Deletions and the like have an empty `kept`. Once such an answer has taken them off the
  // device, they would count as 'is refused' below, which a happening with an `end` doesn't allow.
  const work = WORK.filter((one) => one.user === user && !(isLikeNoAnswer && one.kept === ''));
  const answer = demoSite.fetch.bind(demoSite);
  for (const { name, words, make } of work) {
    // Cuts the line for the function of this piece alone, so that its call fails as it does
    // without a network. The clone leaves the body of `request` unread for `answer`, and each turn
    // wraps `answer` itself, not the wrapper of the turn before.
    demoSite.fetch = async (request) => {
      if (`${request.url} ${await request.clone().text()}`.includes(name)) throw new TypeError('The line is gone');
      return answer(request);
    };
    await make(words, demoSite);
  }
  demoSite.fetch = answer;

  const taken: string[] = [];
  const run = demoSite.run.bind(demoSite);
  // Notes a function only after `run` has returned: a refusal or an error leaves `taken` as it
  // was. The list is kept over both syncs, so work that is sent again in the second one is counted
  // twice.
  demoSite.run = (name, ...call) => {
    const refusal = scene.refuses?.(name);
    if (refusal) throw refusal;
    const result = run(name, ...call);
    taken.push(name);
    return result;
  };
  const db = site.getDb();
  const show = vi.spyOn(TestBed.inject(CoreRefusedWorkProvider), 'showWarnings').mockResolvedValue();
  const sync = async (): Promise<Record<string, string>> => {
    await Promise.allSettled(HANDLERS.map((handler) => handler.execute(undefined, true)));
    const refused = await CoreRefusedWork.getAll(site.getId());
    const records = await db.getRecords<CoreSyncRecord>(SYNC_TABLE_NAME);
    const warnings = [
      ...records.flatMap(({ warnings: json }) => CoreTextUtils.parseJSON<string[]>(json || '[]', [])),
      ...show.mock.calls.flatMap(([shown]) => shown),
    ];
    // The order of the questions decides: first what the site took, then what is still in the
    // table, then what people were told. With `adds`, a function taken twice becomes 'arrives 2
    // times', which is in no list of good ends. Without it, repeating does no harm.
    const ends = work.map(async ({ name, table, adds, words, kept = words }) => {
      const count = taken.filter((one) => one === name).length;
      if (count) return [name, adds && count > 1 ? `arrives ${count} times` : 'arrives'];
      if (await db.countRecords(table)) return [name, 'waits'];
      // The text of refused work counts as told only if its warning was shown too. In the next
      // line only the told text is put in lower case, so `kept` has to be in lower case already.
      const told = [...warnings, ...refused.flatMap(({ warning, text }) => (warnings.includes(warning) ? text : []))];
      if (!kept || told.some((text) => text.toLowerCase().includes(kept))) return [name, 'is refused'];
      return [name, refused.some(({ text }) => text.includes(kept)) ? 'is kept, and nobody is told' : 'is lost'];
    });
    return Object.fromEntries(await Promise.all(ends)) as Record<string, string>;
  };
  const expectEnds = (ends: Record<string, string>, good: string[]): void =>
    expect(
      Object.entries(ends)
        .filter(([, how]) => !good.includes(how))
        .map((end) => end.join(' ')),
    ).toEqual([]);

  await begin(scene);
  // Harmless happenings must let everything arrive at once. One with an `end` may make work wait,
  // but not have it refused, as it has to arrive afterwards. Only what lasts may lead to a
  // refusal. Work that is lost, or kept without a word to anybody, fails in all three cases.
  expectEnds(await sync(), isHarmless ? ['arrives'] : end ? ['arrives', 'waits'] : ['arrives', 'waits', 'is refused']);
  if (!end) return;
  await end(scene);
  vi.setSystemTime(Date.now() + 60_000); // the next sync comes some minutes later
  expectEnds(await sync(), ['arrives']);
});
