import { afterEach, expect, it } from 'vitest';
import { CoreTime } from '@/core/singletons/time';
import { Translate } from '@/core/singletons';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { useDateLocale } from './date-locales';

afterEach(async () => useDateLocale('en'));

it.each<[lang: string, country: string, duration: string, number: string]>([
  ['sr-lt', 'Nemačka', '5 sati 1 minut', '1,5'],
  ['sr-cr', 'Немачка', '5 сати 1 минут', '1,5'],
  ['szl', 'Niemcy', '5 godzin 1 minuta', '1,5'],
  ['eu', 'Germany', '5 ordu minutu bat', '1,5'],
  ['az', 'Germany', '5 saat bir dəqiqə', '1,5'],
  ['mn', 'Germany', '5 цаг 1 минут', '1.5'],
])('writes in %s', async (lang, country, duration, number) => {
  Translate.use(lang);
  await useDateLocale(lang);
  expect([CoreUtils.getCountryName('DE'), CoreTime.formatTime(18060), CoreUtils.formatFloat(1.5)]).toEqual([
    country,
    duration,
    number,
  ]);
});

it('begins a text with the capital letter of the language', () => {
  Translate.use('az');
  expect(CoreTextUtils.ucFirst('iyun')).toBe('İyun');
  Translate.use('el');
  expect(CoreTextUtils.ucFirst('ένα')).toBe('Ένα');
  Translate.use('en');
  expect(CoreTextUtils.ucFirst('june')).toBe('June');
});
