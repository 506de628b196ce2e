/** A text as its author has written it in two languages. Readers only see the part in theirs. */
export const bilingual = (english: string, german: string): string =>
  `<span lang="en" class="multilang">${english}</span><span lang="de" class="multilang">${german}</span>`;

export const GREETING = bilingual('Hello', 'Hallo');

/** Functions whose answers have texts as they are stored, whatever the app asks for. */
const ANSWERS_STORED_TEXTS = /^mod_data_.*entr(y|ies)/;

const PARTS = /(?:<span lang="[^"]*" class="multilang">.*?<\/span>)+/gs;
const PART = /<span lang="([^"]*)" class="multilang">(.*?)<\/span>/gs;

/** Of texts that are written in several languages, people only get the part in theirs, or else the first one. */
export function filterTexts(name: string, answer: unknown, language: string): unknown {
  const json = JSON.stringify(answer) ?? '';
  if (!json.includes('multilang') || ANSWERS_STORED_TEXTS.test(name)) return answer;
  return JSON.parse(json, (_, value: unknown) =>
    typeof value === 'string' ? value.replace(PARTS, (parts) => choose(parts, language)) : value,
  );
}

function choose(parts: string, language: string): string {
  const all = [...parts.matchAll(PART)];
  return (all.find(([, lang]) => lang === language) ?? all[0])[2];
}
