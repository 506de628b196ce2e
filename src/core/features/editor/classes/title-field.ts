import type { DraftedEditor } from './editor-draft';

/** The title that people write above a text, if there is one. Its draft is kept as that of the text. */
export function findTitle(editor: HTMLElement): DraftedEditor | undefined {
  const fields = editor.closest('.core-fields');
  const title = fields?.querySelector<HTMLElement & { value?: string | null }>(':scope > ion-input');
  if (!title) return undefined;
  const { value } = title;
  return {
    control: title,
    element: title,
    restore: (text) => {
      // the user may be faster than the device
      if (title.value !== value) return;
      title.value = text;
      title.dispatchEvent(new CustomEvent('ionInput'));
    },
    showMessage: () => undefined,
  };
}
