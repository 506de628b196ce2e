import { CAPTCHA_ANSWER } from '../functions/auth';
import type { Page } from './page';

/** The functions that this page calls are defined by the app, which shows the page. */
export const captcha: Page = () => ({
  title: 'Security question',
  body: `<p>Which of these can fly?</p>
    <button type="button" onclick="recaptchacallback('${CAPTCHA_ANSWER}')">A swallow</button>
    <button type="button" onclick="recaptchaexpiredcallback(); result.textContent = 'No, it can’t. Please try again.'">A bridge</button>
    <p><output id="result"></output></p>`,
});
