/** An editing command of the web view. */
export interface EditorCommand {
  command: string;
  /** The parameter of the command, or "block" when the command is the name of an element for whole paragraphs. */
  parameter?: string;
}

/** A button that formats the text. */
export interface EditorFormat extends EditorCommand {
  /** Key of a text. */
  title: string;
  icon: string;
  /** Shown beside the icon. */
  digit?: number;
  /** Name of the element that has the format. */
  tag?: string;
}

export const EDITOR_FORMATS: EditorFormat[] = [
  { command: 'bold', parameter: 'strong', title: 'core.editor.bold', icon: 'fas-bold', tag: 'strong' },
  { command: 'italic', parameter: 'em', title: 'core.editor.italic', icon: 'fas-italic', tag: 'em' },
  { command: 'underline', parameter: 'u', title: 'core.editor.underline', icon: 'fas-underline', tag: 'u' },
  {
    command: 'strikethrough',
    parameter: 'strike',
    title: 'core.editor.strikethrough',
    icon: 'fas-strikethrough',
    tag: 'strike',
  },
  { command: 'p', parameter: 'block', title: 'core.editor.p', icon: 'fas-paragraph', tag: 'p' },
  { command: 'h3', parameter: 'block', title: 'core.editor.h3', icon: 'fas-heading', digit: 3, tag: 'h3' },
  { command: 'h4', parameter: 'block', title: 'core.editor.h4', icon: 'fas-heading', digit: 4, tag: 'h4' },
  { command: 'h5', parameter: 'block', title: 'core.editor.h5', icon: 'fas-heading', digit: 5, tag: 'h5' },
  { command: 'insertUnorderedList', title: 'core.editor.unorderedlist', icon: 'fas-list-ul', tag: 'ul' },
  { command: 'insertOrderedList', title: 'core.editor.orderedlist', icon: 'fas-list-ol', tag: 'ol' },
  { command: 'removeFormat', title: 'core.editor.clear', icon: 'fas-eraser' },
];

const TAGS = new Set(EDITOR_FORMATS.map(({ tag }) => tag));
/** The elements that the web view creates in place of the site's. */
const SYNONYMS: Record<string, string> = { b: 'strong', i: 'em' };

/** The formats at a place of the text, by the names of their elements. */
export function formatsAt(node: Node | null, area: HTMLElement): Set<string> {
  const formats = new Set<string>();
  if (!node || !area.contains(node)) return formats;
  for (let current: Node | null = node; current && current !== area; current = current.parentNode) {
    const name = current.nodeName.toLowerCase();
    const tag = SYNONYMS[name] ?? name;
    if (TAGS.has(tag)) formats.add(tag);
  }
  return formats;
}
