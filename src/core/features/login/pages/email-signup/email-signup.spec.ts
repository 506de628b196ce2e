/*
 * Walks through creating an account, from the demo site's settings over the age check and the
 * security question to the request that is sent. Each test starts on the login page, so that going
 * back from the sign-up has a page to land on. Settings that the page reads on start are put on
 * the demo site before it opens. The calls that the site has received then show what was sent, and
 * also that nothing was sent too early.
 */
import { TestBed } from '@angular/core/testing';
import { EMPTY, of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import {
  currentPage,
  eventually,
  expectPath,
  fill,
  PATIENCE,
  press,
  submit,
  useLoginPages,
  watchErrors,
} from '../../testing';

let demoSite: DemoSite;

beforeEach(async () => {
  demoSite = await useLoginPages();
  // Without a launch address, the page adds no redirect to its request, so the parameters can be
  // compared as a whole.
  demoSite.publicConfig = { launchurl: undefined };
  await CoreNavigator.navigate('/login/credentials', { params: { siteUrl: demoSite.url } });
});

const open = () => CoreNavigator.navigate('/login/emailsignup', { params: { siteUrl: demoSite.url } });
/**
 * Leaves out the other calls that the page makes, such as the one for the sign-up settings.
 */
const requests = () => demoSite.received.filter(({ name }) => name === 'auth_email_signup_user');

async function enter(values: Record<string, string>): Promise<void> {
  // the page before has fields with the same names, so this waits until it is gone
  await vi.waitUntil(() => currentPage().matches('page-core-login-email-signup'), PATIENCE);
  for (const [name, value] of Object.entries(values)) await fill(name, value);
}

async function solveCaptcha(value: string): Promise<void> {
  // Takes the place of the window with the security question: whoever listens for messages gets
  // the answer at once, and the other events end without a value.
  vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openInApp').mockReturnValue({
    on: (name: string) => (name === 'message' ? of({ data: { action: 'callback', value } }) : EMPTY),
    close: () => undefined,
  } as never);
  await press('Open security question');
}

/**
 * The stray spaces, the capital letter and the markup show what is tidied before sending: " Ada "
 * becomes "ada" as a user name, while the password keeps its spaces.
 */
const ADA = {
  username: ' Ada ',
  password: ' pass word ',
  email: ' ada@s.example ',
  email2: 'ada@s.example',
  firstname: '<b>Ada</b>',
  lastname: 'Marsh',
};

it('creates an account, with everything as the site wants it', async () => {
  const showAlert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlert').mockResolvedValue(null as never);
  // Without a policy there is nothing to agree to, so the unanswered security question is all that
  // holds the form back.
  demoSite.signupSettings = { sitepolicy: '' };
  await open();
  await enter(ADA);
  await submit();
  await eventually(() => expect(currentPage().querySelector('core-recaptcha')?.textContent).toContain('Required'));
  // the form isn't sent without an answer to the security question
  expect(requests()).toEqual([]);

  await solveCaptcha('solved');
  await submit();
  await expectPath('/login/credentials');
  // The second address isn't sent, as it only serves for comparison. PT was not entered by the
  // test but comes from the demo site.
  expect(requests()[0].params).toEqual({
    username: 'ada',
    password: ' pass word ',
    email: 'ada@s.example',
    firstname: 'Ada',
    lastname: 'Marsh',
    city: '',
    country: 'PT',
    recaptcharesponse: 'solved',
    customprofilefields: [],
  });
  expect(showAlert).toHaveBeenCalledWith('Success', expect.stringContaining('ada@s.example'));
});

it('says what is wrong, and wants another answer after each refusal', async () => {
  const showErrorModal = watchErrors();
  const scrollToInputError = vi.spyOn(CoreDom, 'scrollToInputError');
  const errors = () => [...currentPage().querySelectorAll('.core-input-error')].map((error) => error.textContent);
  await open();
  // The two addresses differ only in the case of the first letter, which is enough for a mismatch.
  // Together with the empty last name, the open question and the policy, this makes four messages.
  await enter({ ...ADA, email2: 'Ada@s.example', lastname: '' });
  await submit();
  await vi.waitUntil(() => scrollToInputError.mock.calls.length, PATIENCE);
  await eventually(() =>
    expect(errors()).toEqual([
      'The email addresses don’t match',
      'Enter your last name',
      'Required',
      'You need to agree to the site’s policy to go on.',
    ]),
  );

  await enter({ email: 'Ada@s.example', lastname: 'Marsh' }); // this time, the first of the two addresses was changed
  // Ionic marks a component as hydrated once it is set up, so the click waits for that.
  const checkbox = () =>
    currentPage().querySelector<HTMLIonCheckboxElement>('ion-checkbox.hydrated[formControlName="policyagreed"]');
  (await vi.waitUntil(checkbox, PATIENCE)).click();
  await solveCaptcha('wrong');
  await eventually(() => expect(errors()).toEqual([]));
  demoSite.publicConfig = {};
  await submit();
  const refusal = 'The security question was not answered.';
  await eventually(() => expect(showErrorModal).toHaveBeenCalledExactlyOnceWith(refusal, true, undefined));
  // The page throws the refused answer away, so the question has an error again although the other
  // fields are still right.
  await eventually(() =>
    expect(errors()).toEqual(['Your answer has expired. Please answer the security question again.']),
  );
});

describe('age and country come first', () => {
  beforeEach(() => {
    // The country fills in the age form, so the tests below enter only the age.
    demoSite.publicConfig = { agedigitalconsentverification: true, country: 'TW', supportemail: '', supportname: '' };
  });

  // The two ages lie on either side of the demo site's limit for this country.
  it.each([
    ['15', 'You are too young'],
    ['16', 'Choose a username'],
  ])('%s: %s', async (age, outcome) => {
    await open();
    await fill('age', age);
    await submit();
    await eventually(() => expect(currentPage().textContent).toContain(outcome));
    // The age check is the last call in both cases: passing it only brings up the form, whose
    // settings were loaded before.
    expect(demoSite.received.at(-1)?.params).toEqual({ age, country: 'TW' });
    expect(currentPage().textContent.includes('Open in browser')).toBe(age === '15');
  });
});

// The last two columns are the path where the user ends up and the number of error dialogs.
// Without sign-up by email, the page says so and goes back; with an unsupported required field, it
// stays and needs no dialog.
it.each<[string, Partial<DemoSite>, string, number]>([
  ['no sign-up by email', { publicConfig: { registerauth: '' } }, '/login/credentials', 1],
  [
    'a field of an unknown type',
    { signupSettings: { profilefields: [{ datatype: 'dna', required: 1 }] } },
    '/login/emailsignup',
    0,
  ],
])('a site with %s', async (_, switches, path, errors) => {
  const showErrorModal = watchErrors();
  Object.assign(demoSite, switches);
  await open();
  await expectPath(path);
  // A page that is still loading has no second address field either, so its absence means
  // something only after this.
  await eventually(() => expect(currentPage().querySelector('.core-loading-loaded')).not.toBeNull());
  expect([showErrorModal.mock.calls.length, currentPage().querySelector('[name="email2"]')]).toEqual([errors, null]);
});
