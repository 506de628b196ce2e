/*
 * Serves H5P packages, records finished attempts from xAPI statements, and keeps the saved states
 * of a user's activities. Calls that carry an agent or actor first pass checkAgent, so users can
 * only write and read under their own account. Attempts go into the list from attemptsOf; states
 * go into a map whose keys are built by stateKey and taken apart again when states are listed.
 */
import { FILE_PATH } from '@/protocol';
import { teaches } from '../course-access';
import { setCompletion } from '../data/completion';
import type { SiteCourse, SiteModule } from '../data/courses';
import { attemptsOf, h5pStates } from '../data/h5p-attempts';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, optional, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { exportPackage } from './h5pactivity';

interface Statement {
  actor: unknown;
  object: { id: string; definition?: { name?: Record<string, string>; interactionType?: string } };
  result?: { score?: { raw: number; max: number }; completion?: boolean; success?: boolean; duration?: string };
}

/**
 * The return type never lets a call stand where a value is expected, as in the last line of
 * findActivity.
 */
const refuse = (message: string): never => {
  throw new SiteRefusal('invalidparameter', message, 'invalid_parameter_exception');
};

/** The activity that an IRI refers to. */
function findActivity(iri: string, { site }: CallContext): { course: SiteCourse; module: SiteModule } {
  // Takes the digits right after the prefix, so an IRI ending in "57?subContentId=ab" still leads
  // to module 57.
  const id = iri.startsWith(`${site.url}/xapi/activity/`)
    ? /^\d+/.exec(iri.slice(`${site.url}/xapi/activity/`.length))?.[0]
    : undefined;
  return id ? site.module(Number(id)) : refuse('This is no activity of the site.');
}

/** @throws SiteRefusal If the data are about another user than the caller. */
function checkAgent(agent: unknown, { site, user }: CallContext): void {
  const { account } = agent as { account?: { homePage?: string; name?: string } };
  if (account?.homePage !== site.url || account.name !== String(user.id))
    refuse('Statement agent is not the current user.');
}

/**
 * A JSON array keeps the parts apart whatever characters they contain, and can be parsed back. The
 * user id comes from the context, not from the agent that was sent.
 */
const stateKey = (component: string, activityId: string, stateId: string, { user }: CallContext): string =>
  JSON.stringify([component, activityId, user.id, stateId]);

const STATE = { component: text, activityId: text, agent: text, stateId: text, registration: optional(text) };

export const h5p: SiteFunctions = {
  core_h5p_get_trusted_h5p_file: siteFunction(
    { url: text, frame: optional(int), export: optional(int), embed: optional(int), copyright: optional(int) },
    ({ url }, context) => {
      const area = context.site.url + FILE_PATH;
      if (!url.startsWith(area)) refuse('This is no file of the site.');
      return { files: [exportPackage(decodeURIComponent(url.slice(area.length)), context)], warnings: [] };
    },
  ),

  core_xapi_statement_post: siteFunction({ component: text, requestjson: text }, ({ requestjson }, context) => {
    // The request holds one statement or a list; flat turns both into a list.
    const statements = [JSON.parse(requestjson) as Statement | Statement[]].flat();
    const { site, user } = context;
    // All actors are checked before anything is stored, so one foreign statement refuses the whole
    // batch.
    statements.forEach(({ actor }) => checkAgent(actor, context));
    // A statement without a subContentId is about the content as a whole and supplies the
    // attempt's score. Without one, or for a teacher, nothing is recorded and each statement is
    // answered with false.
    const whole = statements.find(({ object }) => !object.id.includes('subContentId='));
    const { course, module } = findActivity(statements[0].object.id, context);
    if (!whole || teaches(user, course)) return statements.map(() => false);

    const all = attemptsOf(site, course, module);
    const now = Math.floor(site.now() / 1000);
    const { score, completion, success, duration = '' } = whole.result ?? {};
    // In module 12 with three attempts so far, the id is 12 * 1000 + 900 + 3 = 12903, and its
    // results get 129030, 129031 and so on.
    const id = module.id * 1000 + 900 + all.length;
    // The attempt number counts this user's attempts only. A duration of "PT12.6S" is stored as
    // 13, and success stays null if the statement doesn't mention it.
    all.push({
      id,
      userid: user.id,
      attempt: all.filter(({ userid }) => userid === user.id).length + 1,
      timecreated: now,
      timemodified: now,
      rawscore: score?.raw ?? 0,
      maxscore: score?.max ?? 0,
      duration: Math.round(Number(/PT([\d.]+)S/.exec(duration)?.[1] ?? 0)),
      completion: completion ? 1 : 0,
      success: success === undefined ? null : Number(success),
      results: statements.map(({ object: { definition }, result }, index) => ({
        id: id * 10 + index,
        timecreated: now,
        interactiontype: definition?.interactionType ?? 'other',
        description: definition?.name?.['en-US'] ?? module.name,
        rawscore: result?.score?.raw ?? 0,
        maxscore: result?.score?.max ?? 0,
      })),
    });
    if (module.completion) setCompletion(site, user, module, true);
    return statements.map(() => true);
  }),

  core_xapi_post_state: siteFunction(
    { ...STATE, stateData: text },
    ({ component, activityId, agent, stateId, stateData }, context) => {
      checkAgent(JSON.parse(agent), context);
      findActivity(activityId, context);
      // Comes after both checks, so a wrong agent or activity is refused even when the data are
      // empty. A state saved earlier is kept.
      if (!stateData.trim()) return false; // there is nothing to store
      context.site
        .state(h5pStates)
        .set(stateKey(component, activityId, stateId, context), { data: stateData, time: context.site.now() });
      return true;
    },
  ),

  core_xapi_delete_state: siteFunction(STATE, ({ component, activityId, agent, stateId }, context) => {
    checkAgent(JSON.parse(agent), context);
    // Answers true even if no such state was stored, so the call can be repeated.
    context.site.state(h5pStates).delete(stateKey(component, activityId, stateId, context));
    return true;
  }),

  core_xapi_get_state: siteFunction(STATE, ({ component, activityId, agent, stateId }, context) => {
    checkAgent(JSON.parse(agent), context);
    return context.site.state(h5pStates).get(stateKey(component, activityId, stateId, context))?.data ?? null;
  }),

  core_xapi_get_states: siteFunction(
    { component: text, activityId: text, agent: text, registration: optional(text), since: optional(text) },
    ({ component, activityId, agent, since }, context) => {
      checkAgent(JSON.parse(agent), context);
      // Dropping the closing bracket leaves the start that all keys of this user and activity
      // share. The comma added below ends the user id, so user 5 doesn't match keys of user 51.
      const prefix = JSON.stringify([component, activityId, context.user.id]).slice(0, -1);
      // sites store whole seconds
      const isSince = (time: number): boolean => Math.floor(time / 1000) > Number(since ?? 0);
      // The comparison is strict: a state saved in the very second given by since is left out.
      // Without since, it counts from 0.
      const states = [...context.site.state(h5pStates)].filter(
        ([key, { time }]) => key.startsWith(`${prefix},`) && isSince(time),
      );
      // The state id is the fourth part of the key.
      return states.map(([key]) => (JSON.parse(key) as string[])[3]);
    },
  ),
};
