/*
 * Runs the helper on small pieces of question HTML and compares what it leaves in the record or
 * reads from a form. Covered are stored answers put into fields, answers read from a form, the
 * arguments of a question's script, and the button for another try. The HTML is parsed by the test
 * browser, so escaping is tested along with the values.
 */
import { describe, expect, it } from 'vitest';
import type { CoreQuestionRecord } from '../types';
import { CoreQuestionHelper } from './question-helper';

const question = (html: string, more: Partial<CoreQuestionRecord> = {}): CoreQuestionRecord => ({
  slot: 3,
  type: 'ddmarker',
  html,
  ...more,
});

/** The question's HTML as the browser reads it. */
function parse(html: string): HTMLElement {
  const element = document.createElement('div');
  element.innerHTML = html;
  return element;
}

describe('answers of this device', () => {
  it("take the place of the site's own", () => {
    // Holds an entity, the end tag of a textarea and an image: unescaped, the text would end the
    // field early and leave an `img` in the question.
    const text = 'a &lt;b&gt; </textarea><img src=x>';
    // Fields carry the prefix `q12:3_`, while the keys of `localAnswers` don't. The radio button
    // `r` has no stored answer, so it must lose its check.
    const record = question(
      '<select name="q12:3_sub0"><option value="0"></option><option value="1"></option><option value="3" selected></option></select>' +
        '<textarea name="q12:3_text">old</textarea><input type="radio" name="q12:3_r" value="1" checked>' +
        '<input type="checkbox" name="q12:3_c" checked><input name="q12:3_answer" value="old">',
      { localAnswers: { sub0: '1', text, c: 'false', answer: 'say "no"' } },
    );
    CoreQuestionHelper.loadLocalAnswersInHtml(record);
    const element = parse(record.html);
    expect(element.querySelector('select')!.value).toBe('1');
    expect(element.querySelector('textarea')!.value).toBe(text);
    // Covers three cases at once: no image from the text, no checked radio button, and no checked
    // checkbox, as `c` is stored as 'false'.
    expect(element.querySelector('img, :checked:not(option)')).toBeNull();
    expect(element.querySelector<HTMLInputElement>('[name$=answer]')!.value).toBe('say "no"');
  });

  it('are read from a form by the names of the site', () => {
    const form = document.createElement('form');
    // Two names occur twice. The checkbox has to win over the hidden 0 before it, and the cloned
    // input with 'before' must not overwrite 'now'. The flag and the submit button don't count as
    // answers.
    form.innerHTML =
      '<input type="hidden" name="q12:3_c" value="0"><input type="checkbox" name="q12:3_c" checked><input name="q12:3_:flagged">' +
      '<input type="submit" name="q12:3_-submit"><input type="radio" name="q12:3_r" value="1"><input type="radio" name="q12:3_r" value="2" checked>' +
      '<input name="q12:3_t" value="now"><input name="q12:3_t" value="before" class="cloned-input">';
    expect(CoreQuestionHelper.getAnswersFromForm(form)).toEqual({ 'q12:3_c': true, 'q12:3_r': '2', 'q12:3_t': 'now' });
  });
});

it('reads what the script of a question is started with, also when a text in it looks like its end', () => {
  // The marker's text contains `);`, so a search that stops at the first such end would cut the
  // arguments short.
  const start = 'amd.init("question-12-3", "URL", false, [{"markertext": "f(x);"}]);';
  // A formula is a script element too, but it has to stay in the HTML.
  const formula = '<script type="math/tex">x^2</script>';
  const record = question(
    `<p>${formula}</p><script>require(["qtype_ddmarker/question"], function(amd) { ${start} });</script>`,
  );
  CoreQuestionHelper.extractQuestionScripts(record, 12);
  expect(record.amdArgs).toEqual(['question-12-3', 'URL', false, [{ markertext: 'f(x);' }]]);
  expect(record.html).toBe(`<p>${formula}</p>`);
});

it('takes the button for another try out of the feedback, and only feedback that is not part of the question', () => {
  const record = question(
    '<div class="formulation"><p class="outcome">inner</p></div><div class="outcome">Well<input type="submit" name="q12:3_-tryagain"></div>',
  );
  // This goes first, so the button has moved to `feedbackHtml` along with the text and is looked
  // for there. The outcome inside the formulation stays where it is.
  CoreQuestionHelper.extractQuestionFeedback(record);
  CoreQuestionHelper.extractQbehaviourRedoButton(record);
  expect(record).toMatchObject({ feedbackHtml: 'Well', behaviourButtons: [{ name: 'q12:3_-tryagain' }] });
});
