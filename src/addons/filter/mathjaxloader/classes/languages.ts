/** The languages in which the formula renderer can talk. */
const LANGUAGES =
  `ar ast bcc bg br ca cdo ce cs cy da de diq en eo es fa fi fr gl he ia it ja kn ko lb lki lt mk nl oc pl pt pt-br
  qqq ru scn sco sk sl sv th tr uk vi zh-hans zh-hant`.split(/\s+/);

const OTHER_NAMES: Record<string, string> = { 'zh-tw': 'zh-hant', 'zh-cn': 'zh-hans' };

/** What the renderer calls a language, or the closest one that it knows. */
export function toRendererLanguage(language: string, defaultLanguage: string): string {
  const name = OTHER_NAMES[language] ?? language;
  return [name, name.split('-')[0]].find((candidate) => LANGUAGES.includes(candidate)) ?? defaultLanguage;
}
