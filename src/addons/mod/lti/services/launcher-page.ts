import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModLtiParam } from '../types';

/**
 * Name of the parameter with the text of a button. With that, people can go on themselves if the form is not sent by
 * itself.
 */
const SUBMIT_NAME = 'ext_submit';

/** A page that sends a form to a tool as soon as it is open. */
export function createLauncherPage(url: string, params: AddonModLtiParam[]): string {
  const escape = (text: string): string => CoreTextUtils.escapeHTML(text);
  const fields = params.map(({ name, value }) =>
    name === SUBMIT_NAME
      ? `    <input type="submit" value="${escape(value)}">\n`
      : `    <input type="hidden" name="${escape(name)}" value="${escape(value)}">\n`,
  );
  return (
    `<form action="${escape(url)}" name="ltiLaunchForm" method="post" encType="application/x-www-form-urlencoded">\n${fields.join('')}</form>\n` +
    '<script>\n    window.onload = () => HTMLFormElement.prototype.submit.call(document.forms.namedItem("ltiLaunchForm"));\n</script>\n'
  );
}
