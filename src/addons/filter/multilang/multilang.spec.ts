/*
 * Checks both ways of writing a text in several languages, elements and tags in braces, and when
 * the first of them applies. Each filter test sets the reader's language with `speak`, then
 * compares the filtered text.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { AddonFilterMultilang2Handler } from '@/addons/filter/multilang2/services/handlers/multilang2';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreLangProvider } from '@/core/services/lang';
import { AddonFilterMultilangHandler } from './services/handlers/multilang';

/**
 * The fallback is English in all tests, so the rows for `de` and `it` show what happens when the
 * reader's language is missing.
 */
function speak(current: string): void {
  vi.spyOn(TestBed.inject(CoreLangProvider), 'getLanguagePreference').mockResolvedValue({ current, fallback: 'en' });
}

const span = (lang: string, text: string): string => `<span class="multilang" lang="${lang}">${text}</span>`;

// Without the reader's language or English, the first one is shown. An element ends at the first
// closing tag, so a nested span leaves ` c</span>` behind. One with a line break inside is not
// recognised and stays whole.
it.each([
  ['es', span('en', 'Hello') + span('es', 'Hola'), 'Hola'],
  ['de', span('en', 'Hello') + span('es', 'Hola'), 'Hello'],
  ['de', span('fr', 'Salut') + span('es', 'Hola'), 'Salut'],
  ['pt-br', span('en', 'Hello') + span('pt_BR', 'Oi'), 'Oi'],
  ['es', span('en', 'A <span>b</span> c') + span('es', 'C'), ' c</span>C'],
  ['es', `${span('en', 'two\nlines')} ${span('es', 'Hola')}`, `${span('en', 'two\nlines')} Hola`],
  ['es', '<p>Hola</p>', '<p>Hola</p>'],
  // a text that would take minutes if each tag was looked for in all that follows
  ['es', '<span lang="a"'.repeat(9000), '<span lang="a"'.repeat(9000)],
])('in %s, %s is shown as %s', async (language, text, shown) => {
  speak(language);
  expect(await AddonFilterMultilangHandler.filter(text)).toBe(shown);
});

// Here a missing language leaves nothing, unless a block is marked `other`. Case and spaces within
// the tags don't matter.
it.each([
  ['fr', '{mlang en}Hello{mlang}{mlang fr,de}Salut{mlang}', 'Salut'],
  ['it', '{mlang en}Hello{mlang}{mlang other}Hi{mlang}', 'Hi'],
  ['it', '{mlang en}Hello{mlang}', ''],
  ['fr', '{ mlang EN , Fr }Hello{ mlang }!', 'Hello!'],
])('in %s, %s is shown as "%s"', async (language, text, shown) => {
  speak(language);
  expect(await AddonFilterMultilang2Handler.filter(text)).toBe(shown);
});

it('newer sites have chosen the language already', () => {
  const site = (isNew: boolean): CoreSite => ({ isVersionGreaterEqualThan: () => isNew }) as unknown as CoreSite;
  const cases = [
    [{}, site(true)],
    [{}, site(false)],
    [{ wsNotFiltered: true }, site(true)],
    [{}, undefined],
  ] as const;
  // In order: a new site, an old one, a new one whose text came unfiltered, and no site at all.
  const applied = cases.map(([options, onSite]) => AddonFilterMultilangHandler.shouldBeApplied(options, onSite));
  expect(applied).toEqual([false, true, true, false]);
});
