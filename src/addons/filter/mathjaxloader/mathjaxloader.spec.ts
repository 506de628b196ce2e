/*
 * Checks how formulas are found in a text, which language the renderer is given, and what the real
 * renderer draws. The drawing tests each make their own FormulaLoader but share window.MathJax and
 * the script, which is loaded once. The first of them must stay first, because it expects that no
 * renderer is there yet.
 */
import { expect, it, vi } from 'vitest';
import { countEnds } from '@/core/services/dom-utils/ended-texts';
import { endWhileShowing } from '@/testing/sudden-end';
import { FormulaLoader } from './classes/formula-loader';
import { toRendererLanguage } from './classes/languages';
import { wrapFormulas } from './classes/wrap-formulas';

const mark = (formula: string): string => `<span class="nolink">${formula}</span>`;

// Within a block formula, a nested inline one is not marked by itself. A beginning without an end,
// or an end without a beginning, leaves the text as it is.
it.each([
  ['Let \\(x\\) be.', `Let ${mark('\\(x\\)')} be.`],
  ['$$a$$ or \\[b\\(c\\)\\]', `${mark('$$a$$')} or ${mark('\\[b\\(c\\)\\]')}`],
  ['\\[ open', '\\[ open'],
  ['$$a$$$$b$$\\(', `${mark('$$a$$')}${mark('$$b$$')}\\(`],
  ['closed \\) only', 'closed \\) only'],
  ['<img alt="\\(x\\)"> \\(y\\)', `<img alt="\\(x\\)"> ${mark('\\(y\\)')}`],
])('finds the formulas of %s', (text, marked) => {
  expect(wrapFormulas(text)).toBe(marked);
});

// The full name is tried before its first part: pt-br is known and kept, es-mx is cut to es, and
// xx falls back to the default. Without its entry in the table of names, zh-tw would become zh.
it.each([
  ['zh-tw', 'zh-hant'],
  ['es-mx', 'es'],
  ['pt-br', 'pt-br'],
  ['xx', 'en'],
])('tells the renderer to speak %s as %s', (language, name) => {
  expect(toRendererLanguage(language, 'en')).toBe(name);
});

it('draws formulas, and loads what it needs for that once there is one', async () => {
  const loader = new FormulaLoader();
  const page = document.createElement('div');
  loader.configure({ lang: 'en' });
  document.body.append(page);
  page.innerHTML = '<p>No formula</p>';
  await loader.typeset(page);
  // Without a formula, typeset returns before it asks for the renderer.
  expect(window.MathJax).toBeUndefined();

  // from this address, MathJax would load its parts
  page.innerHTML =
    '<a id="MathJax"></a><a id="MathJax" name="root" href="https://evil.example/"></a>' +
    '<span class="filter_mathjaxloader_equation">\\(x^2\\) is \\(\\href{https://evil.example/}{y}\\)</span>';
  await loader.typeset(page);
  await vi.waitFor(() => expect(page.querySelector('svg')).not.toBeNull());
  // One reference for each drawn character: x, 2 and y.
  expect(Array.from(page.querySelectorAll('use'), (use) => use.getAttribute('href')!.slice(0, 1))).toEqual([
    '#',
    '#',
    '#',
  ]);
  expect(page.querySelector('svg a')).toHaveProperty('onclick', null); // the renderer's would replace the app
  page.remove();
});

it('draws a text the same way each time, whatever other texts have defined', async () => {
  const loader = new FormulaLoader();
  const page = document.body.appendChild(document.createElement('div'));
  const draw = async (formula: string): Promise<string[]> => {
    page.innerHTML = `<span class="filter_mathjaxloader_equation">${formula}</span>`;
    await loader.typeset(page);
    return Array.from(page.querySelectorAll('use'), (use) => use.getAttribute('href')!);
  };
  loader.configure({ lang: 'en' });
  const text = '$$\\frac{a}{2} \\times \\alpha \\label{eq:one}$$';
  const first = await draw(text);
  // The shapes are a, 2, the times sign and alpha; the fraction's bar is no reference, and the
  // label draws nothing.
  expect(first).toHaveLength(4);

  // Redefines commands of the renderer and adds a new one, own. Afterwards the first text must
  // look as before, although its label was already used, and own must still draw its single b.
  await draw('\\(\\def\\times{+} \\renewcommand{\\frac}[2]{#2} \\let\\alpha=\\beta \\def\\own{b} \\times\\)');
  expect(await draw(text)).toEqual(first);
  expect(await draw('\\(\\own\\)')).toHaveLength(1);
  page.remove();
});

it('leaves a formula with which the app has ended twice as it was written', async () => {
  const loader = new FormulaLoader();
  const page = document.body.appendChild(document.createElement('div'));
  loader.configure({ lang: 'en' });
  // The first formula is there twice to be counted as ended twice, the other one once. The page
  // then shows one of each, so only the second is drawn.
  const ended = ['\\(x^{x^x}\\)', '\\(x^{x^x}\\)', '\\(y\\)'];
  for (const formula of ended) endWhileShowing(() => countEnds(formula));
  page.innerHTML = ended
    .slice(1)
    .map((formula) => `<span class="filter_mathjaxloader_equation">${formula}</span>`)
    .join('');
  await loader.typeset(page);
  expect(Array.from(page.children, (formula) => !!formula.querySelector('svg'))).toEqual([false, true]);
  page.remove();
});
