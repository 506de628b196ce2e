/*
 * Builds the translated questions and answers of the help, in the order in which they are shown.
 * getSiteHelpQuestions() lists the text keys, question() looks up both texts and joins the answer
 * with its format, and the numbers are added at the end.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { PLATFORM_WEBSITE } from '../../constants';
import { FAQ_QRCODE_IMAGE_HTML, FAQ_URL_IMAGE_HTML } from '../../services/login-helper/qr';

export enum CoreLoginSiteHelpQuestionFormat {
  Text = 'text',
  /** HTML that is cleaned before it is shown. */
  SafeHTML = 'safe-html',
  /** HTML that is shown like a text of a site, with links that open in the app. */
  UnsafeHTML = 'unsafe-html',
}

export interface CoreLoginSiteHelpQuestion {
  /** Its number in the list. */
  id: number;
  text: string;
  answer: { text: string; format: CoreLoginSiteHelpQuestionFormat; class: string };
}

const { Text, SafeHTML, UnsafeHTML } = CoreLoginSiteHelpQuestionFormat;

/** The questions for this device, in the user's language. */
export function getSiteHelpQuestions(): CoreLoginSiteHelpQuestion[] {
  const questions = [
    question('faqwhatisurlquestion', 'faqwhatisurlanswer', SafeHTML, { $image: FAQ_URL_IMAGE_HTML }),
    question('faqcannotfindmysitequestion', 'faqcannotfindmysiteanswer', Text),
    question('faqcantloginquestion', 'faqcantloginanswer', SafeHTML),
    ...(CoreUtils.canScanQR()
      ? [question('faqwhereisqrcode', 'faqwhereisqrcodeanswer', SafeHTML, { $image: FAQ_QRCODE_IMAGE_HTML })]
      : []),
    question('faqsetupsitequestion', 'faqsetupsiteanswer', UnsafeHTML, { $link: websiteLink() }),
    question('faqtestappquestion', 'faqtestappanswer', SafeHTML),
  ];
  // Numbered after the question about QR codes is in or left out, so the ids have no gaps. The
  // question on setting up a site gets 5 with scanning and 4 without.
  return questions.map((item, index) => ({ id: index + 1, ...item }));
}

/**
 * An answer with an image gets a class made from its key, such as core-login-faqwhatisurlanswer.
 * The link alone brings no class.
 */
function question(
  textKey: string,
  answerKey: string,
  format: CoreLoginSiteHelpQuestionFormat,
  params: { $image?: string; $link?: string } = {},
): Omit<CoreLoginSiteHelpQuestion, 'id'> {
  return {
    text: Translate.instant(`core.login.${textKey}`),
    answer: {
      text: Translate.instant(`core.login.${answerKey}`, params),
      format,
      class: params.$image ? `core-login-${answerKey}` : '',
    },
  };
}

function websiteLink(): string {
  // Escaped because it goes into an attribute, where a quote in a translation would end the value
  // early.
  const title = CoreTextUtils.escapeHTML(Translate.instant('core.login.faqsetupsitelinktitle'));
  return `<a href="${PLATFORM_WEBSITE}" title="${title}">${PLATFORM_WEBSITE}</a>`;
}
