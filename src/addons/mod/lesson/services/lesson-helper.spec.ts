/*
 * Pins down how the lesson helper turns the site's HTML into data, and form values into what is
 * sent. Most cases are tables that pair a small piece of HTML with the expected result, so a new
 * kind of markup can be covered by a new row. The helper is called through its singleton, and the
 * question forms are real Angular ones.
 */
import { FormGroup } from '@angular/forms';
import { describe, expect, it } from 'vitest';
import { AddonModLessonPageSubtypes as Subtypes } from '../constants';
import type { AddonModLessonGetPageDataWSResponse } from '../types';
import { AddonModLessonHelper } from './lesson-helper';

/**
 * The default is a question page whose own contents are "Own", so a result shows whether it came
 * from the page record or from `pagecontent`. Rows that pass `undefined` for the page get this
 * default too.
 */
const pageWith = (pagecontent: string, page: object = { type: 0, qtype: Subtypes.MULTICHOICE, contents: 'Own' }) =>
  ({ page, pagecontent }) as AddonModLessonGetPageDataWSResponse;

describe('pages of the site', () => {
  // The title is preferred to the value, and the submit field's own value stays out of the data. A
  // lone form counts without the container if it has a submit input. A form gives no button when
  // it lacks a submit control, or when it has no `input` at all, as in the last row.
  it.each([
    [
      '<div class="branchbuttoncontainer"><form><input name="jumpto" value="-1"><input type="submit" value="On"></form><form><button type="submit" id="b" title="Away"> <b>Out</b></button><input name="jumpto" value="-9"></form></div>',
      [
        ['On', 'On', { jumpto: '-1' }],
        ['Away', '<b>Out</b>', { jumpto: '-9' }],
      ],
    ],
    ['<form><input type="submit" value="Alone"></form>', [['Alone', 'Alone', {}]]],
    ['<form><input name="q"></form>', []],
    ['<div class="branchbuttoncontainer"><form><button type="submit">No fields</button></form></div>', []],
  ])('have buttons: %s', (html, buttons) => {
    expect(
      AddonModLessonHelper.getPageButtonsFromHtml(html).map(({ title, content, data }) => [title, content, data]),
    ).toEqual(buttons);
  });

  // The `.contents` element wins over everything else. Without it, a question page gives its own
  // contents, and a page such as the end of a branch gives the whole `pagecontent`.
  it.each([
    ['<div class="contents"> <b>x</b> </div>y', undefined, '<b>x</b>'],
    ['y', undefined, 'Own'],
    ['y', { type: 1, qtype: Subtypes.END_OF_BRANCH, contents: 'Own' }, 'y'],
  ])('say what is asked: %s', (html, page, contents) => {
    expect(AddonModLessonHelper.getPageContentsFromPageData(pageWith(html, page))).toBe(contents);
  });

  // Stands outside the answer fields and is put before them in each case, so `pageid` is expected
  // in the form even when there is nothing to answer.
  const hidden = '<input type="hidden" name="pageid" value="7">';
  // Columns: name, subtype of the page, HTML of the fields, expected values besides `pageid`, and
  // the part of the question that matters.
  it.each([
    ['no fields', Subtypes.MULTICHOICE, '', {}, { template: '', submitLabel: 'Submit' }],
    [
      'radios',
      Subtypes.TRUE_FALSE,
      '<label><input type="radio" name="a" value="1"> Yes</label><label><input type="radio" name="a" value="2"> No</label>',
      { a: '' },
      { multi: false, controlName: 'a', options: [{ text: 'Yes' }, { text: 'No' }] },
    ],
    [
      'a chosen radio',
      Subtypes.TRUE_FALSE,
      '<input type="radio" name="a" value="1"><input type="radio" name="a" value="2" checked>',
      { a: '2' },
      { multi: false },
    ],
    [
      'check boxes',
      Subtypes.MULTICHOICE,
      '<input type="checkbox" name="answer[1]" checked disabled><input type="checkbox" name="answer[2]">',
      { 'answer[1]': true, 'answer[2]': false },
      { multi: true },
    ],
    [
      "a number that can't be changed",
      Subtypes.NUMERICAL,
      '<input type="number" name="answer" value="2.50" readonly>',
      { answer: '2.5' },
      { template: 'shortanswer', input: { name: 'answer', maxlength: -1, type: 'text' } },
    ],
    [
      'an essay',
      Subtypes.ESSAY,
      '<textarea>old</textarea>',
      { 'answer[text]': '' },
      { template: 'essay', textarea: { name: 'answer[text]' } },
    ],
    [
      'an essay that was sent',
      Subtypes.ESSAY,
      '<div class="reviewessay"><p>old</p></div>',
      {},
      { template: 'essay', useranswer: '<p>old</p>' },
    ],
    [
      'pairs',
      Subtypes.MATCHING,
      `<div class="answeroption"><label> Sun </label><select name="r[1]"><option value="">?</option><option selected>day</option></select></div>
      <div class="answeroption"><label>Nothing to choose</label><select name="r[2]"></select></div>`,
      { 'r[1]': 'day' },
      { rows: [{ text: 'Sun', name: 'r[1]' }] },
    ],
  ])('have forms with %s', (_name, qtype, fields, values, question) => {
    const form = new FormGroup({});
    // An empty `fields` leaves out the container as well, which is what makes the template empty
    // in the first row.
    const html = `${hidden}${fields && `<div class="fcontainer">${fields}</div>`}`;
    expect(AddonModLessonHelper.getQuestionFromPageData(form, pageWith(html, { type: 0, qtype }))).toMatchObject(
      question,
    );
    // The raw value includes disabled controls, such as the disabled check box and the read-only
    // number; `form.value` would lack them. Comparing the whole object also shows that no other
    // control was added.
    expect(form.getRawValue()).toEqual({ pageid: '7', ...values });
  });

  it('repeat the question in the feedback', () => {
    const feedback = '<div class="box feedback">Again?</div>';
    // This box has the class `generalbox` like the question, and stays only because of
    // `correctanswer`.
    const answer = '<div class="correctanswer generalbox">x</div>';
    expect(
      AddonModLessonHelper.removeQuestionFromFeedback(`${feedback}<div class="box generalbox">Why?</div>${answer}`),
    ).toBe(feedback + answer);
  });
});

it('only ticked boxes are sent', () => {
  // The text "0" counts as not ticked for an answer, but `pageid` keeps its "0" because its name
  // is not that of an answer.
  const data = { 'answer[1]': true, 'answer[2]': false, 'answer[3]': '0', pageid: '0' };
  expect(
    AddonModLessonHelper.prepareQuestionData({ template: 'multichoice', submitLabel: '', multi: true }, data),
  ).toEqual({ 'answer[1]': true, pageid: '0' });
});

describe('reports', () => {
  // The badge leaves the content while the highlighted part stays in it. An option without a
  // `value` attribute gives its text, here "day", and HTML without a field comes back as the same
  // string.
  it.each([
    [
      '<input type="checkbox" name="answer[1]" checked><div class="highlight">A</div><span class="badge badge-success">Right</span>',
      {
        isCheckbox: true,
        checked: true,
        name: 'answer[1]',
        highlight: true,
        successBadge: 'Right',
        content: '<div class="highlight">A</div>',
      },
    ],
    ['<input type="text" value="4">', { isText: true, value: '4' }],
    [
      'Sun <select id="s"><option>night<option selected>day</select>',
      { isSelect: true, id: 's', value: 'day', content: 'Sun' },
    ],
    ['<p>An essay</p>', '<p>An essay</p>'],
  ])('show the answer %s', (html, answer) => {
    expect(AddonModLessonHelper.getQuestionPageAnswerDataFromHtml(html)).toEqual(answer);
  });

  // `try` counts from 0, so 2 is shown as 3. The first retake is over, so even a start of 0 is
  // shown as a date, and 90 seconds are written out. The second has neither grade nor end, which
  // leaves the brackets for the duration empty.
  it.each([
    [{ grade: 66.66667, timestart: 0, timeend: 90, end: 90 }, /^3: 66.67% .*1970.*\(1 minute 30 seconds\)$/],
    [{ grade: null, timestart: 0, timeend: 0, end: 0 }, /^3: Not completed\s+\(\)$/],
  ])('name a retake: %o', (retake, label) => {
    expect(AddonModLessonHelper.getRetakeLabel({ try: 2, ...retake }, true)).toMatch(label);
  });
});
