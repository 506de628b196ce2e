/*
 * Checks that names from the language file go before those of the browser, which fill the gaps.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { getCountryListSorted, getCountryName } from './countries';

it('names countries as the language does, where the browser doesn’t know it', async () => {
  expect([getCountryName('de'), getCountryName('Utopia')]).toEqual(['Germany', 'Utopia']);
  vi.spyOn(TestBed.inject(TranslateService), 'instant').mockReturnValue('DE=Almaniya|FR=Fransa');
  // IT isn't in the mocked list, so its name comes from `Intl.DisplayNames`, still in English.
  expect([getCountryName('de'), getCountryName('IT')]).toEqual(['Almaniya', 'Italy']);
  expect((await getCountryListSorted()).find(({ code }) => code === 'FR')?.name).toBe('Fransa');
});
