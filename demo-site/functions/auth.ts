/*
 * Answers the calls that people need before they can log in: signing up, confirming an account and
 * resetting a password. All of them are open functions, so they get the site but no user, and
 * resending a confirmation has to check the password itself. They share the user list of the site:
 * signing up adds a user marked as not confirmed, and only users with that mark can ask for the
 * confirmation again.
 */
import { picturePath, POLICY_PATH, portrait } from '../data/files';
import { PROFILE_FIELDS } from '../data/profiles';
import type { SiteUser } from '../data/users';
import { openFunction, type SiteFunctions } from '../function';
import { int, listOf, optional, recordOf, text } from '../parameters';
import { invalidParameter, SiteRefusal } from '../refusal';

/** What the captcha page returns when the task was solved. */
export const CAPTCHA_ANSWER = 'solved';

/** Users below this age need the consent of their parents. */
const AGE_OF_CONSENT = 16;

const warning = (item: string, message: string) => ({ item, itemid: 0, warningcode: 'fielderror', message });

export const auth: SiteFunctions = {
  core_auth_resend_confirmation_email: openFunction(
    { username: text, password: text, redirect: optional(text) },
    ({ username, password }, { site }) => {
      const user = site.user(username);
      // Comes before the check of the confirmation, so the state of an account is told only to
      // those who know its password.
      if (user.password !== password) throw new SiteRefusal('invalidlogin', 'Invalid login, please try again');
      if (user.loginProblem !== 'usernotconfirmed')
        throw new SiteRefusal('alreadyconfirmed', 'Registration has already been confirmed');
      return { status: true, warnings: [] };
    },
  ),

  core_auth_request_password_reset: openFunction(
    { username: optional(text, ''), email: optional(text, '') },
    ({ username, email }, { site }) => {
      // Exactly one of the two has to be filled in. Both comparisons give the same value if both
      // are empty or both are given, and the call is refused.
      if (!username === !email) throw invalidParameter('either username or email');
      if (email && !email.includes('@'))
        return { status: 'dataerror', notice: '', warnings: [warning('email', 'Invalid email address')] };

      const isKnown = site.users.some((user) => user.username === username || user.email === email);
      return {
        status: isKnown ? 'emailresetconfirmsent' : 'emailpasswordconfirmmaybesent',
        notice: 'If there is an account like this, an email with the next steps is on its way.',
        warnings: [],
      };
    },
  ),

  auth_email_get_signup_settings: openFunction({}, (_, { site }) => ({
    namefields: ['firstname', 'lastname'],
    passwordpolicy: 'The password must have at least 6 characters.',
    sitepolicy: site.url + POLICY_PATH,
    defaultcity: '',
    country: 'PT',
    recaptchapublickey: 'demo',
    profilefields: PROFILE_FIELDS.filter(({ signup }) => signup),
    warnings: [],
    ...site.signupSettings,
  })),

  core_auth_is_age_digital_consent_verification_enabled: openFunction({}, () => ({ status: false })),

  core_auth_is_minor: openFunction({ age: int, country: text }, ({ age }) => ({ status: age < AGE_OF_CONSENT })),

  auth_email_signup_user: openFunction(
    {
      username: text,
      password: text,
      firstname: text,
      lastname: text,
      email: text,
      city: optional(text, ''),
      country: optional(text, ''),
      recaptchachallengehash: optional(text),
      recaptcharesponse: optional(text, ''),
      customprofilefields: optional(listOf(recordOf({ type: text, name: text, value: text })), []),
      redirect: optional(text),
    },
    ({ username, password, firstname, lastname, email, city, country, recaptcharesponse }, { site }) => {
      // All checks run, so the form can show every problem at once. A check that passes leaves
      // false in the list, which the filter removes. A password with 5 characters fails, one with
      // 6 passes.
      const warnings = [
        site.users.some((user) => user.username === username) &&
          warning('username', 'This username already exists, choose another'),
        site.users.some((user) => user.email === email) &&
          warning('email', 'This email address is already registered.'),
        password.length < 6 && warning('password', 'Passwords must be at least 6 characters long.'),
        recaptcharesponse !== CAPTCHA_ANSWER && warning('recaptcharesponse', 'The security question was not answered.'),
      ].filter((found) => !!found);
      if (warnings.length) return { success: false, warnings };

      // One above the highest id, not the length of the list, which could be taken already: 1, 2
      // and 9 give 10. There has to be at least one user, as the maximum of nothing is -Infinity.
      const id = Math.max(...site.users.map((user) => user.id)) + 1;
      const user: SiteUser = {
        id,
        username,
        password,
        firstname,
        lastname,
        email,
        city,
        country,
        loginProblem: 'usernotconfirmed',
      };
      // Reached only without warnings, so a refused sign-up leaves no user and no picture behind.
      site.users.push(user);
      site.files.add(picturePath(user), portrait(user));
      return { success: true, warnings: [] };
    },
  ),
};
