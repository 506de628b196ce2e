/**
 * Matches selectors that can find out attributes that the app has filled in. The addresses of pictures contain the
 * user's token: a rule that only matches a certain beginning could report it by loading a picture from another server.
 */
const SPYING = /\[(?=[^[\]="]*(?:src|href|poster|style|value))[^[\]="]*="|:scope|:has\(|[^,\s]\s*&/i;

/** How deep brackets may stand within each other. Styles that people write need ten at most. */
const MAX_DEPTH = 100;
const CLOSING: Record<string, string> = { '(': ')', '[': ']', '{': '}' };
const ESCAPED = /\\(?:([\da-f]{1,6})\s?|([^]))/gi;
/** Matches brackets, and what may hold some that don't count: comments, texts and escaped characters. */
const PARTS = /\/\*[^]*?(?:\*\/|$)|(["'])(?:\\(?:[\da-f]{1,6}\s?|[^])|(?!\1)[^\\\n])*\1?|\\[^]|[()[\]{}]/gi;

/**
 * How many selectors browsers may have to read for one. In a rule within another, "&" stands for all selectors of the
 * outer one, which may have the same in them: a few dozens of such rules would keep a browser busy for ever.
 */
const MAX_SELECTORS = 10_000;

/** How often the selectors of a text may match its elements. For some millions, browsers need many seconds. */
const MAX_MATCHES = 500_000;
/** How many elements may be compared with selectors to find that out, which takes a second or two. */
const MAX_COMPARED = 25_000_000;

/**
 * Answers no styles if brackets stand within each other so deep that browsers end the page when they read them.
 *
 * Brackets that don't count are written in another way. Browsers would find them if there was an address without quotes
 * before, in which a quote or the beginning of a comment is a character like any other.
 */
export function limitDepth(css: string): string {
  if (css.split(/[([{]/, MAX_DEPTH + 2).length <= MAX_DEPTH + 1) return css;
  const open: string[] = [];
  let depth = 0;
  const plain = css.replace(/\r\n?|\f/g, '\n').replace(PARTS, (part) => {
    if (CLOSING[part]) depth = Math.max(depth, open.push(CLOSING[part]));
    else if (part === open.at(-1)) open.pop();
    else if (part.length > 1) return part.replace(/\\?([()[\]{}])|\\[^]/g, escapeBracket);
    return part;
  });
  return depth > MAX_DEPTH ? '' : plain;
}

function escapeBracket(found: string, bracket?: string): string {
  return bracket ? `\\${bracket.charCodeAt(0).toString(16)} ` : found;
}

/**
 * Limits the rules of a style sheet to the element around it. Otherwise, they could hide the app's own buttons.
 *
 * @returns Styles that don't affect other elements, even if they are parsed again.
 */
export function keepInside(css: string): string {
  const sheet = new CSSStyleSheet();
  // Parsed first, as the text could end the block into which it is put.
  sheet.replaceSync(limitDepth(css));
  removeUnbound(sheet);
  const rules = Array.from(sheet.cssRules, (rule) => {
    if (rule.cssText.startsWith('@scope {')) return rule.cssText;
    // If the app has an animation with the same name, it is preferred to one in a layer.
    return rule instanceof CSSKeyframesRule ? `@scope { @layer { ${rule.cssText} } }` : `@scope { ${rule.cssText} }`;
  });
  return rules.join(' ').replaceAll('</', '<\\/');
}

/**
 * Removes rules that always affect the whole page, such as fonts and properties for the app's colours, and selectors
 * that can read attributes or never end.
 */
function removeUnbound(group: CSSStyleSheet | CSSGroupingRule | CSSStyleRule, outerSelectors = 1): void {
  const hasAnimations = group instanceof CSSStyleSheet || group instanceof CSSLayerBlockRule;
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index];
    const holdsRules = rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule;
    const selector = holdsRules ? selectorOf(rule) : '';
    const selectors = outerSelectors * selector.split(',').length;
    if (holdsRules && selectors <= MAX_SELECTORS && !SPYING.test(selector)) removeUnbound(rule, selectors);
    else if (holdsRules || !(group instanceof CSSStyleRule || (hasAnimations && rule instanceof CSSKeyframesRule)))
      group.deleteRule(index);
  }
}

function selectorOf(rule: CSSStyleRule | CSSGroupingRule): string {
  if (rule instanceof CSSStyleRule) return rule.selectorText;
  // some browsers don't have the type `CSSScopeRule`
  return 'start' in rule ? `${(rule as CSSScopeRule).start} ${(rule as CSSScopeRule).end}` : '';
}

/** Writes letters that are written as numbers as letters. */
export const unescapeStyle = (style: string): string =>
  style.replace(ESCAPED, (_, code?: string, character = '') =>
    code ? String.fromCodePoint(parseInt(code, 16) % 0x110000) : (character as string),
  );

/** All rules of a style sheet, also those of animations, which have no selector. */
export function rulesIn(css: string): Partial<CSSStyleRule>[] {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  const flatten = (group: CSSStyleSheet | CSSRule): CSSRule[] =>
    'cssRules' in group ? Array.from(group.cssRules).flatMap((rule) => [rule, ...flatten(rule)]) : [];
  return flatten(sheet);
}

/** Matches the parts of selectors: conditions for attributes, texts, names with escaped characters, states and others. */
const SELECTOR_PARTS =
  /\[(?:"(?:\\[^]|[^"\\])*"|[^"\]])*\]|"(?:\\[^]|[^"\\])*"|(?:\\(?:[\da-f]{1,6}\s?|[^])|[\w*.#-])+|:+[\w-]+|[^]/gi;
/** Attributes that are the same once the text is in the page. */
const LASTING = /^\[(?:class|type)\b/;

/** What a rule may apply to once the text is in the page, for example "a.b" for ".c > a.b:not(.d, .e):hover". */
export function subjectsOf({ selectorText = '*' }: Partial<CSSStyleRule>): string[] {
  const subjects = [''];
  let depth = 0;
  for (const [part] of selectorText.matchAll(SELECTOR_PARTS)) {
    if (part === '(') depth++;
    else if (part === ')') depth--;
    else if (depth || part.startsWith(':') || (part.startsWith('[') && !LASTING.test(part))) continue;
    else if (part === ',') subjects.push('');
    else if (/^[\s>+~|&]/.test(part)) subjects[subjects.length - 1] = '';
    else subjects[subjects.length - 1] += part;
  }
  return subjects.map((subject) => subject || '*');
}

/** Empties the style sheets of a text from where there are too many rules for its elements. Answers the rules that stay. */
export function limitRules(text: HTMLElement): Partial<CSSStyleRule>[] {
  const counts = new Map<string, number>();
  const elements = text.querySelectorAll('*').length;
  let room = MAX_MATCHES;
  return [...text.querySelectorAll('style')].flatMap((sheet) => {
    const rules = rulesIn(sheet.textContent);
    // declarations that follow on a rule within another have no selector, and neither have the steps of animations
    const applied = rules.filter((rule) => rule.style && !('keyText' in rule));
    for (const subject of applied.flatMap(subjectsOf)) {
      if (counts.size * elements > MAX_COMPARED) room = -1;
      if (room < 0) break;
      if (!counts.has(subject)) counts.set(subject, text.querySelectorAll(subject).length);
      room -= counts.get(subject)!;
    }
    if (room >= 0) return rules;
    sheet.textContent = '';
    return [];
  });
}
