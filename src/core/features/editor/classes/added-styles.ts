/** Changes that bring text from elsewhere, which keeps its own look. */
const BRINGS_STYLES = ['insertFromPaste', 'insertFromDrop', 'insertFromYank'];

/**
 * Takes away what the web view adds. When a text moves into a line that looks different, such as a heading, it writes the old look into
 * the text, and the site would keep that for ever.
 */
export class AddedStyles {
  private readonly known = new Set<string>();

  /** Takes the styles in the text for its author's. */
  learn(area: HTMLElement): void {
    for (const element of area.querySelectorAll('[style]')) this.known.add(element.getAttribute('style')!);
  }

  /** @param inputType What kind of change there was. */
  remove(area: HTMLElement, inputType: string): void {
    if (BRINGS_STYLES.includes(inputType)) return this.learn(area);
    for (const element of area.querySelectorAll('[style]')) {
      if (!this.known.has(element.getAttribute('style')!)) element.removeAttribute('style');
    }
  }
}
