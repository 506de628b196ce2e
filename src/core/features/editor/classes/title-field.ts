import type { DraftedEditor } from './editor-draft';

type Field = HTMLElement & { value?: string | null };

/** The title that people write above a text, if there is one. Its draft is kept as that of the text. */
export function findTitle(editor: HTMLElement): DraftedEditor | undefined {
  const title = editor.closest('.core-fields')?.querySelector<Field>(':scope > ion-input');
  return title ? toDrafted(title) : undefined;
}

/** A field without an editor whose text is kept all the same. */
export function toDrafted(field: Field): DraftedEditor {
  const { value } = field;
  return {
    control: field,
    element: field,
    restore: (text) => {
      // the user may be faster than the device
      if (field.value !== value) return;
      field.value = text;
      field.dispatchEvent(new CustomEvent('ionInput'));
    },
    showMessage: () => undefined,
  };
}
