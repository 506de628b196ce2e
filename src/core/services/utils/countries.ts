import { Translate } from '@/core/singletons';
import { toStandardCodes } from '../lang/standard-codes';

export interface CoreCountry {
  /** Of two letters. */
  code: string;
  name: string;
}

// The codes of ISO 3166-1. The browser has their names in the user's language.
const CODES = `
  AD AE AF AG AI AL AM AO AQ AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BL BM BN BO BQ BR BS BT BV BW BY BZ CA CC CD CF CG
  CH CI CK CL CM CN CO CR CU CV CW CX CY CZ DE DJ DK DM DO DZ EC EE EG EH ER ES ET FI FJ FK FM FO FR GA GB GD GE GF GG GH GI GL
  GM GN GP GQ GR GS GT GU GW GY HK HM HN HR HT HU ID IE IL IM IN IO IQ IR IS IT JE JM JO JP KE KG KH KI KM KN KP KR KW KY KZ LA
  LB LC LI LK LR LS LT LU LV LY MA MC MD ME MF MG MH MK ML MM MN MO MP MQ MR MS MT MU MV MW MX MY MZ NA NC NE NF NG NI NL NO NP
  NR NU NZ OM PA PE PF PG PH PK PL PM PN PR PS PT PW PY QA RE RO RS RU RW SA SB SC SD SE SG SH SI SJ SK SL SM SN SO SR SS ST SV
  SX SY SZ TC TD TF TG TH TJ TK TL TM TN TO TR TT TV TW TZ UA UG UM US UY UZ VA VC VE VG VI VN VU WF WS YE YT ZA ZM ZW
`
  .trim()
  .split(/\s+/);

/** The name of a country in the user's language. Answers the code if there is no such country. */
export function getCountryName(code: string): string {
  return /^[a-z]{2}$/i.test(code) ? getNames()(code.toUpperCase()) : code;
}

/** All countries by name. */
export async function getCountryListSorted(): Promise<CoreCountry[]> {
  const nameOf = getNames();
  const { compare } = new Intl.Collator(toStandardCodes());
  return CODES.map((code) => ({ code, name: nameOf(code) })).sort((a, b) => compare(a.name, b.name));
}

/** Languages that some browsers lack bring the names themselves, as in "AD=Andorra|AE=…". */
function getNames(): (code: string) => string {
  const own = new Map(
    Translate.instant('core.countrynames')
      .split('|')
      .map((pair) => pair.split('=') as [string, string]),
  );
  const names = new Intl.DisplayNames(toStandardCodes(), { type: 'region' });
  return (code) => own.get(code) ?? names.of(code) ?? code;
}
