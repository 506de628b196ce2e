import { CoreTextUtils } from '@/core/services/text-utils';

/** How many elements the parts of drawings may add to a text when they show other parts. */
const MOST_ADDED = 10_000;
/** Long texts and big drawings, such as maps, may add this many for each element that they have. */
const MOST_ADDED_BY_EACH = 10;
/** How many parts may show each other one after the other. */
const MOST_IN_A_ROW = 100;

/** Matches styles that may refer to something, as letters can be written as numbers. */
const MAYBE_REFERENCE = /url\(|\\/i;
const REFERENCE = /url\([^#]*#([^"')]*)/gi;
const ESCAPED = /\\(?:([\da-f]{1,6})\s?|([^]))/gi;
/** Matches the commands and numbers that make up a line. */
const POINTS = /[a-z]|[\d.]+/gi;

interface Reference {
  part: Element;
  /** How often the part is drawn. */
  times: number;
}

/**
 * Takes the names of their parts from drawings that come to too many elements, so that nothing refers to them any more.
 * Some parts that show each other several times can come to millions, and browsers would be busy with them for hours.
 */
export function limitDrawings(text: HTMLElement): void {
  const named = [...text.querySelectorAll('svg[id], svg [id]')];
  if (!named.length) return;
  const references = findReferences(text, new Map(named.reverse().map((part) => [part.id, part])));
  let room = MOST_ADDED + MOST_ADDED_BY_EACH * text.querySelectorAll('*').length;
  const shown = new Set<Element>();

  /** Goes the ways that browsers go: parts don't show themselves. */
  const hasRoomFor = ({ part, times }: Reference): boolean => {
    for (let count = 0; count < times; count++) {
      if (--room < 0 || shown.size > MOST_IN_A_ROW) return false;
      if (shown.has(part)) return true;
      shown.add(part);
      const inside = [part, ...part.querySelectorAll('*')];
      room -= inside.length;
      if (!inside.every((element) => references.get(element)?.every(hasRoomFor) ?? true)) return false;
      shown.delete(part);
    }
    return true;
  };
  if ([...references.values()].flat().every(hasRoomFor)) return;
  for (const part of named) part.removeAttribute('id');
}

function findReferences(text: HTMLElement, parts: Map<string, Element>): Map<Element, Reference[]> {
  const references = new Map<Element, Reference[]>();
  const add = (element: Element, id: string, times: number): void => {
    const part = parts.get(id) ?? parts.get(CoreTextUtils.decodeURIComponent(id));
    // the colours of a gradient are not drawn
    if (!part || part.localName.endsWith('Gradient')) return;
    if (!references.has(element)) references.set(element, []);
    references.get(element)!.push({ part, times });
  };
  const addStyles = (element: Element, style: CSSStyleDeclaration): void => {
    for (const name of style)
      for (const [, id] of unescape(style.getPropertyValue(name)).matchAll(REFERENCE))
        add(element, id, countUses(element, name));
  };

  const { style } = document.createElement('i');
  for (const element of text.querySelectorAll('*')) {
    const copied =
      element.matches('use, pattern') && (element.getAttribute('href') ?? element.getAttribute('xlink:href'));
    if (copied) add(element, copied.replace(/^.*?#/s, ''), 1);
    for (const { name, value } of element.attributes) {
      if (!MAYBE_REFERENCE.test(value)) continue;
      style.cssText = name === 'style' ? value : `${name}: ${value}`;
      addStyles(element, style);
    }
  }
  for (const { textContent } of text.querySelectorAll('style')) {
    if (!MAYBE_REFERENCE.test(textContent)) continue;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent);
    for (const rule of rulesIn(sheet))
      if (rule.style) for (const element of text.querySelectorAll(subjectsOf(rule))) addStyles(element, rule.style);
  }
  return references;
}

/** How often an element and what is in it may draw what one of its styles refers to. */
function countUses(element: Element, style: string): number {
  // variables can be used any number of times, but people have none for parts of drawings
  if (style.startsWith('--')) return Infinity;
  if (!/^(?:fill|stroke|marker)/.test(style)) return 1;
  const inside = [element, ...element.querySelectorAll('*')];
  if (style !== 'marker-mid') return inside.length;
  const lines = inside.map((line) => line.getAttribute('d') ?? line.getAttribute('points') ?? '');
  return (lines.join(' ').match(POINTS)?.length ?? 0) / 2;
}

const unescape = (style: string): string =>
  style.replace(ESCAPED, (_, code?: string, character = '') =>
    code ? String.fromCodePoint(parseInt(code, 16) % 0x110000) : (character as string),
  );

/** All rules with styles, also those of animations, which have no selector. */
function rulesIn(group: CSSStyleSheet | CSSRule): Partial<CSSStyleRule>[] {
  const rules = 'cssRules' in group ? Array.from(group.cssRules as CSSRuleList) : [];
  return rules.flatMap((rule) => [rule, ...rulesIn(rule)]);
}

/** What a rule may apply to once the text is in the page. */
function subjectsOf({ selectorText = '*' }: Partial<CSSStyleRule>): string {
  const subjects = selectorText.split(',').map((selector) =>
    selector
      .trim()
      .split(/[\s>+~]+/)
      .at(-1)!,
  );
  return subjects.every((subject) => /^[\w.#-]+$/.test(subject)) ? subjects.join() : '*';
}
