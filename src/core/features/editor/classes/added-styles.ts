/** Changes that insert text from elsewhere. Its styles are kept. */
const BRINGS_STYLES = ['insertFromPaste', 'insertFromDrop', 'insertFromYank'];

/**
 * Removes styles that the web view has added. When text is moved into a line with another look, such as a heading, the
 * web view adds styles to the text so that it keeps its old look. The site would store them.
 */
export class AddedStyles {
  private readonly known = new Set<string>();

  /** Remembers the styles that are in the text now. They belong to its author and are not removed. */
  learn(area: HTMLElement): void {
    for (const element of area.querySelectorAll('[style]')) this.known.add(element.getAttribute('style')!);
  }

  /** @param inputType The type of the change, as the browser's event names it. */
  remove(area: HTMLElement, inputType: string): void {
    if (BRINGS_STYLES.includes(inputType)) return this.learn(area);
    for (const element of area.querySelectorAll('[style]')) {
      if (!this.known.has(element.getAttribute('style')!)) element.removeAttribute('style');
    }
  }
}
