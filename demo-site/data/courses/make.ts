import type { SiteModule } from '../courses';

/**
 * Creates an activity. Its instance id is different from its course module id, so that tests notice if the two are
 * mixed up.
 */
export function module(id: number, modname: string, name: string, more: Partial<SiteModule> = {}): SiteModule {
  return { id, instance: id + 1000, modname, name, ...more };
}

/** The files of a page, in the form in which the site stores them. */
export const page = (...paragraphs: string[]): Record<string, string> => ({
  'index.html': paragraphs.map((text) => `<p>${text}</p>`).join('\n'),
});

/** A very small PDF document with one line of text. */
export function pdf(title: string): string {
  const text = `BT /F 20 Tf 40 740 Td (${title.replace(/[()\\]/g, '')}) Tj ET`;
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ];
  return `%PDF-1.1\n${objects.map((body, index) => `${index + 1} 0 obj${body}endobj\n`).join('')}trailer<</Root 1 0 R>>\n`;
}
