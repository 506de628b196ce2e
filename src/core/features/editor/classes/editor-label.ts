/** The label of the editor for screen readers. It is that of the row in which the editor is. */
export class EditorLabel {
  /** Id of the label, if it has one. */
  id?: string;
  text?: string;
  private observer?: MutationObserver;

  find(editor: HTMLElement): void {
    const item = editor.closest('ion-item');
    const label = item?.querySelector('ion-label');
    item?.classList.add('item-rte');
    if (!label) return;

    const read = (): void => {
      this.id = label.id || undefined;
      this.text = label.textContent?.trim();
    };
    read();
    this.observer = new MutationObserver(read);
    this.observer.observe(label, { attributes: true, attributeFilter: ['id'] });
  }

  off(): void {
    this.observer?.disconnect();
  }
}
