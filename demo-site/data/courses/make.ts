import type { SiteModule } from '../courses';

/** An activity. Its own id is another than that of its course module, so that nobody mixes them up unnoticed. */
export function module(id: number, modname: string, name: string, more: Partial<SiteModule> = {}): SiteModule {
  return { id, instance: id + 1000, modname, name, ...more };
}

/** A page for people to read, as the site keeps it. */
export const page = (...paragraphs: string[]): Record<string, string> =>
  ({ 'index.html': paragraphs.map((text) => `<p>${text}</p>`).join('\n') });

/** A document with one line of text, as small as they get. */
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
