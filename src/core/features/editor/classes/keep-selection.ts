/** A position in the text that doesn't depend on its elements. */
interface Place {
  /** The number of characters before the position. */
  characters: number;
  /** Whether the position is at the start of an element's text. Otherwise, it belongs to the text before it. */
  isStart: boolean;
}

/**
 * Makes a change, and restores the selection after it. When lines become a list, the web view creates new elements for
 * them, and loses the position of the caret.
 */
export function keepSelection(area: HTMLElement, change: () => void): void {
  const selection = document.getSelection()!;
  const { anchorNode, focusNode } = selection;
  // in an element without text, there is no position that could be restored
  const places =
    anchorNode instanceof Text && focusNode instanceof Text
      ? [placeOf(area, anchorNode, selection.anchorOffset), placeOf(area, focusNode, selection.focusOffset)]
      : [];
  change();

  const [anchor, focus] = places.map((place) => find(area, place));
  if (anchor && focus) selection.setBaseAndExtent(...anchor, ...focus);
}

function placeOf(area: HTMLElement, node: Text, offset: number): Place {
  const before = document.createRange();
  before.setStart(area, 0);
  before.setEnd(node, offset);
  return { characters: before.toString().length, isStart: !offset };
}

function find(area: HTMLElement, { characters, isStart }: Place): [Text, number] | undefined {
  const texts = document.createTreeWalker(area, NodeFilter.SHOW_TEXT);
  for (let rest = characters, text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (isStart ? rest < text.length : rest <= text.length) return [text, rest];
    rest -= text.length;
  }
  return undefined;
}
