/*
 * Builds the account and support pages of the site. Without a sent form they show their fields,
 * and with one they act on it or confirm it. Changes go directly into the user object, together
 * with the problem flags that they settle.
 */
import { escape } from '../escape';
import { field, form, type Page } from './page';

export const changePassword: Page = ({ url, user, form: sent }) => {
  // The Continue button below leads here: its form has no method, so the browser requests the same
  // path with return=1.
  if (url.searchParams.get('return') === '1')
    return { title: 'Password changed', body: '<p>You can close this page.</p>' };

  const password = sent?.get('newpassword1');
  if (user && password && password === sent?.get('newpassword2')) {
    user.password = password;
    for (const problem of ['sessionProblem', 'loginProblem'] as const) {
      // Only this problem is solved by a new password, so other values stay.
      if (user[problem] === 'forcepasswordchangenotice') user[problem] = undefined;
    }
    return {
      title: 'Password changed',
      body:
        '<p class="alert alert-success">Your password has been changed.</p>' +
        '<form><input type="hidden" name="return" value="1"><button type="submit">Continue</button></form>',
    };
  }
  // Checks whether the field was sent, so the first visit shows no error.
  const problem = sent?.has('newpassword1') ? '<p class="alert" role="alert">These passwords do not match.</p>' : '';
  const fields =
    field('newpassword1', 'New password', 'type="password" autocomplete="new-password" required') +
    field('newpassword2', 'New password (again)', 'type="password" autocomplete="new-password" required');
  return { title: 'Change password', body: problem + form(fields, 'Save changes') };
};

export const editProfile: Page = ({ site, user, form: sent }) => {
  if (!user) return { title: 'Edit profile', body: '' };
  if (sent?.has('city')) {
    user.city = sent.get('city')!;
    if (user.sessionProblem === 'usernotfullysetup') user.sessionProblem = undefined;
    // Status 303 makes the browser load the next page with GET, so reloading that page doesn't
    // send the form again.
    return new Response(null, { status: 303, headers: { Location: `${site.url}/user/preferences.php` } });
  }
  return {
    title: 'Edit profile',
    body: form(field('city', 'City', `value="${escape(user.city)}" required`), 'Update profile'),
  };
};

export const forgotPassword: Page = ({ form: sent }) => ({
  title: 'Forgotten password',
  body: sent
    ? '<p class="alert alert-success">If there is an account like this, an email with the next steps is on its way.</p>'
    : form(field('email', 'Email address', 'type="email" required'), 'Search'),
});

export const support: Page = ({ form: sent }) => ({
  title: 'Contact site support',
  body: sent
    ? '<p class="alert alert-success">Your message was sent.</p>'
    : form(
        `${field('subject', 'Subject', 'required')}<label for="id_message">Message</label>
      <textarea id="id_message" name="message" rows="6" required></textarea>`,
        'Send message',
      ),
});
