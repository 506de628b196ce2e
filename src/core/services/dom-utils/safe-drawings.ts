import { CoreTextUtils } from '@/core/services/text-utils';
import { rulesIn, subjectsOf, unescapeStyle } from './safe-styles';

/** How many elements the parts of drawings may add to a text when they show other parts. */
const MOST_ADDED = 10_000;
/** Long texts and big drawings, such as maps, may add this many for each element that they have. */
const MOST_ADDED_BY_EACH = 10;
/** How many parts may show each other one after the other. */
const MOST_IN_A_ROW = 100;

/** Matches styles that may refer to something, as letters can be written as numbers. */
const MAYBE_REFERENCE = /url\(|\\/i;
const REFERENCE = /url\([^#]*(#[^"')]*)/gi;
/** Characters with which a reference is hard to read. Nobody gives such names to parts that are shown elsewhere. */
const ODD = /["')\s]/;
/** Matches styles with which elements can get what is meant for an element around them. */
const INHERITING = /inherit|var\(|\\/i;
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
  for (const part of named) if (ODD.test(part.id)) part.removeAttribute('id');
  let room = MOST_ADDED + MOST_ADDED_BY_EACH * text.querySelectorAll('*').length;
  const references = findReferences(text, new Map(named.reverse().map((part) => [part.id, part])), room);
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

/** @param most How many uses there may be. With more of them, the search ends. */
function findReferences(text: HTMLElement, parts: Map<string, Element>, most: number): Map<Element, Reference[]> {
  const references = new Map<Element, Reference[]>();
  let uses = 0;
  const inherits = [...text.querySelectorAll('svg, style')].some(({ outerHTML }) => INHERITING.test(outerHTML));
  const find = (address: string): Element | undefined => {
    const id = address.replace(/^[^#]*#|\s/g, '');
    return parts.get(id) ?? parts.get(CoreTextUtils.decodeURIComponent(id));
  };
  /** All that gets the style of an element, also what is shown inside. Parts that show themselves end it, too. */
  const findInside = (element: Element): Element[] => {
    const inside = [element, ...element.querySelectorAll('*')];
    for (const inner of inside) {
      const part = inner.localName === 'use' && inside.length < MOST_ADDED && find(addressOf(inner));
      if (part) inside.push(part, ...part.querySelectorAll('*'));
    }
    return inside;
  };
  const add = (elements: Iterable<Element>, address: string, style = ''): void => {
    const part = find(address);
    // browsers also find parts whose names are encoded in a wrong way, but people have none
    const isWrong = !part && address.includes('%') && CoreTextUtils.decodeURIComponent(address) === address;
    // the colours of a gradient are not drawn
    if (!(part ?? isWrong) || part?.localName.endsWith('Gradient')) return;
    const isForAll = (style && inherits) || /^(?:fill|stroke|marker)/.test(style);
    for (const element of elements) {
      if (uses > most) return;
      const times = isWrong ? Infinity : countUses(style, isForAll ? findInside(element) : [element]);
      uses += times;
      if (!references.has(element)) references.set(element, []);
      references.get(element)!.push({ part: part ?? element, times });
    }
  };
  const addStyles = (elements: Iterable<Element>, style: CSSStyleDeclaration): void => {
    for (const name of style) {
      // if there are variables in "mask" or "marker", browsers only answer the whole of it
      const value = style.getPropertyValue(name) || style.getPropertyValue(name.replace(/-.*/, ''));
      for (const [, address] of unescapeStyle(value).matchAll(REFERENCE)) add(elements, address, name);
    }
  };

  const { style } = document.createElement('i');
  for (const element of text.querySelectorAll('*')) {
    if (element.matches('use, pattern')) add([element], addressOf(element));
    for (const { name, value } of element.attributes) {
      if (!MAYBE_REFERENCE.test(value)) continue;
      style.cssText = name === 'style' ? value : `${name}: ${value}`;
      addStyles([element], style);
    }
  }
  for (const { textContent } of text.querySelectorAll('style')) {
    if (!MAYBE_REFERENCE.test(textContent)) continue;
    for (const rule of rulesIn(textContent))
      if (rule.style) addStyles(text.querySelectorAll(subjectsOf(rule).join()), rule.style);
  }
  return references;
}

const addressOf = (element: Element): string =>
  element.getAttribute('href') ?? element.getAttribute('xlink:href') ?? '';

/** How often the elements that get a style may draw what it refers to. */
function countUses(style: string, inside: Element[]): number {
  // variables can be used any number of times, but people have none for parts of drawings
  if (style.startsWith('--')) return Infinity;
  if (style !== 'marker-mid') return inside.length;
  const lines = inside.map((line) => line.getAttribute('d') ?? line.getAttribute('points') ?? '');
  return Math.max(inside.length, (lines.join(' ').match(POINTS)?.length ?? 0) / 2);
}
