/** A place in a text, whatever elements it is made of. */
interface Place {
  /** Number of characters before it. */
  characters: number;
  /** Whether it belongs to what follows, not to what stands before. */
  isStart: boolean;
}

/** The web view writes lines anew that it makes part of a list, and forgets where the caret was in them. */
export function keepSelection(area: HTMLElement, change: () => void): void {
  const selection = document.getSelection()!;
  const { anchorNode, focusNode } = selection;
  const places = anchorNode instanceof Text && focusNode instanceof Text // elsewhere there is no text to be in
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
