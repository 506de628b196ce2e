/*
 * Tests the access rules through their delegate, the way a quiz uses them: when they ask something
 * before an attempt, what they add without asking, when they show the time left, and how a
 * password is remembered. Most cases share one quiz and one attempt in progress. The delegate has
 * to have finished updating its handlers before a test starts, or rules could still be unknown.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreEvents } from '@/core/singletons/events';
import { AddonModQuizAttemptStates as States } from '../constants';
import { AddonModQuizAccessRuleDelegate, type AddonModQuizAccessRuleHandler } from '../services/access-rules-delegate';
import { ADDON_MOD_QUIZ_PASSWORDS_TABLE } from '../services/database';
import { AddonModQuizSync } from '../services/quiz-sync';
import { useQuizzes } from '../testing';
import type { AddonModQuizAttemptWSData, AddonModQuizPreflightData, AddonModQuizQuizWSData } from '../types';
import { AddonModQuizAccessOfflineAttemptsComponent } from './offlineattempts/component';
import { AddonModQuizAccessPasswordHandler } from './password/handler';

const quiz: AddonModQuizQuizWSData = { id: 7, course: 2, coursemodule: 3, name: 'Beams', timelimit: 600 };
const attempt: AddonModQuizAttemptWSData = { id: 9, state: States.IN_PROGRESS };
const PASSWORD = 'quizaccess_password';
const OFFLINE = 'quizaccess_offlineattempts';
const LIMIT = 'quizaccess_timelimit';
const DATES = 'quizaccess_openclosedate';

let site: CoreSite;
beforeEach(async () => {
  ({ site } = await useQuizzes());
  await AddonModQuizAccessRuleDelegate.whenHandlersUpdated();
});

/** What is added without asking. */
async function fixedData(rule: string, data: AddonModQuizPreflightData = {}): Promise<AddonModQuizPreflightData> {
  // The delegate writes into the object it is given, so that same object is returned to be
  // compared.
  await AddonModQuizAccessRuleDelegate.getFixedPreflightData([rule], quiz, data, attempt, true);
  return data;
}

describe('the rules of the site', () => {
  it('ask before the clock starts, and when there may be answers elsewhere', async () => {
    const asks = (rule: string, goesOn: boolean, prefetch?: boolean): Promise<boolean> =>
      AddonModQuizAccessRuleDelegate.isPreflightCheckRequired([rule], quiz, goesOn ? attempt : undefined, prefetch);
    // A time limit asks before a new attempt but not when one goes on. The offline rule asks in
    // both cases, except when prefetching.
    expect(
      await Promise.all([
        asks(LIMIT, false),
        asks(LIMIT, true),
        asks(OFFLINE, false),
        asks(OFFLINE, true),
        asks(OFFLINE, true, true),
      ]),
    ).toEqual([true, false, true, true, false]);
    // 299 seconds after a synchronisation the offline rule doesn't ask, after 301 it does. The
    // limit of five minutes lies between them.
    await AddonModQuizSync.setSyncTime(quiz.id, undefined, Date.now() - 299_000);
    expect(await asks(OFFLINE, true)).toBe(false);
    await AddonModQuizSync.setSyncTime(quiz.id, undefined, Date.now() - 301_000);
    expect(await asks(OFFLINE, true)).toBe(true);
    // The number 1 comes back as the string `'1'`.
    expect(await fixedData(OFFLINE, { confirmdatasaved: 1 })).toEqual({ confirmdatasaved: '1' });
  });

  // The text about the last synchronisation needs both an attempt that goes on and a time other
  // than 0. The other two rows each lack one of these.
  it.each([
    [undefined, 1, 'You can also answer without a connection'],
    [attempt, 0, 'You can also answer without a connection'],
    [attempt, 1, 'This attempt has not been synchronised since'],
  ])('say which answers may get lost: %o, synchronised at %i', async (goesOn, time, text) => {
    await AddonModQuizSync.setSyncTime(quiz.id, undefined, time);
    // The component is made without Angular, so its inputs are assigned by hand and `ngOnInit` is
    // called directly.
    const component = Object.assign(new AddonModQuizAccessOfflineAttemptsComponent(), { quiz, attempt: goesOn });
    await component.ngOnInit();
    expect(component.warning).toContain(text);
  });

  it.each([
    [LIMIT, {}, -1, true],
    [LIMIT, { preview: 1 }, -1, false],
    [LIMIT, { preview: 1 }, 1, true],
    [DATES, {}, 3601, false],
    [DATES, {}, 3599, true],
    [DATES, { preview: 1 }, -1, false],
    ['quizaccess_ipaddress', {}, 1, false],
  ])('tell the time when it matters: %s, %o, %i seconds before the end', (rule, more, left, shown) => {
    // The end is placed `left` seconds after a current time of 10,000. For the dates, an end at
    // 13,599 is shown and one at 13,601 is not, so the time appears within the last hour. A
    // preview hides it once the end has passed.
    expect(
      AddonModQuizAccessRuleDelegate.shouldShowTimeLeft([rule], { ...attempt, ...more }, 10_000 + left, 10_000),
    ).toBe(shown);
  });

  it("don't hold each other up, and are unknown when the site switches them off", async () => {
    const broken: AddonModQuizAccessRuleHandler = {
      name: 'Broken',
      ruleName: 'quizaccess_broken',
      isEnabled: async () => true,
      // Rejects instead of answering, to see what one failing rule does to the others.
      isPreflightCheckRequired: () => Promise.reject(new Error('Broken')),
    };
    AddonModQuizAccessRuleDelegate.registerHandler(broken);
    // The login event makes the delegate check again which handlers are enabled. That takes a
    // while, hence the waiting for the new rule.
    CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
    await vi.waitFor(() => expect(AddonModQuizAccessRuleDelegate.isAccessRuleSupported(broken.ruleName)).toBe(true));
    const required = (...rules: string[]): Promise<boolean> =>
      AddonModQuizAccessRuleDelegate.isPreflightCheckRequired(rules, quiz);
    // No rules, a failing rule and an unknown rule all count as not asking. In the last case the
    // time limit still gets its yes through, although the rule before it failed.
    expect(
      await Promise.all([
        required(),
        required(broken.ruleName),
        required('quizaccess_new'),
        required(broken.ruleName, LIMIT),
      ]),
    ).toEqual([false, false, false, true]);

    // Switches off just the password rule, by the delegate's name joined to the handler's. The
    // next login event makes this take effect.
    vi.spyOn(site, 'isFeatureDisabled').mockImplementation(
      (name) => name === 'AddonModQuizAccessRulesDelegate_AddonModQuizAccessPassword',
    );
    CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
    await vi.waitFor(() => expect(AddonModQuizAccessRuleDelegate.isAccessRuleSupported(PASSWORD)).toBe(false));
  });
});

describe('the password of a quiz', () => {
  // Reads the row straight from the database, past the handler, to see the password in the form in
  // which it is stored.
  const stored = (): Promise<{ password: string }> =>
    site.getDb().getRecord(ADDON_MOD_QUIZ_PASSWORDS_TABLE, { id: quiz.id });

  it.each(['keystone', ''])('is remembered, and never in the clear: "%s"', async (quizpassword) => {
    await AddonModQuizAccessRuleDelegate.notifyPreflightCheckPassed([PASSWORD], quiz, attempt, { quizpassword });
    expect((await stored()).password).not.toBe(quizpassword);
    // The remembered password is filled in when none is given, but one that was typed takes
    // precedence.
    expect([await fixedData(PASSWORD), await fixedData(PASSWORD, { quizpassword: 'typed' })]).toEqual([
      { quizpassword },
      { quizpassword: 'typed' },
    ]);

    // A failed check makes the rule forget the password, so nothing is filled in any more and the
    // user is asked again.
    await AddonModQuizAccessRuleDelegate.notifyPreflightCheckFailed([PASSWORD], quiz, attempt, { quizpassword });
    expect([
      await fixedData(PASSWORD),
      await AddonModQuizAccessRuleDelegate.isPreflightCheckRequired([PASSWORD], quiz),
    ]).toEqual([{}, true]);
  });

  it('may be there in the clear from before', async () => {
    // The row is written without the handler, so its password is plain text. The handler has to
    // give it back unchanged.
    await site.getDb().insertRecord(ADDON_MOD_QUIZ_PASSWORDS_TABLE, { id: quiz.id, password: 'old', timemodified: 0 });
    expect((await AddonModQuizAccessPasswordHandler.getPasswordEntry(quiz.id)).password).toBe('old');
  });
});
