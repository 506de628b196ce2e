import { CAPTCHA_ANSWER } from '../functions/auth';
import type { Page } from './page';

/** The app that opened the page defines the functions that are called here. */
export const captcha: Page = () => ({
  title: 'Security question',
  body: `<p>Which of these can fly?</p>
    <button type="button" onclick="recaptchacallback('${CAPTCHA_ANSWER}')">A swallow</button>
    <button type="button" onclick="recaptchaexpiredcallback(); result.textContent = 'No, it can’t. Please try again.'">A bridge</button>
    <output id="result"></output>`,
});
