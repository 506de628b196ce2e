/**
 * Matches the names of attributes that the styles of a text may read. Others can contain addresses with the user's token:
 * a style sheet could compare it with every beginning, or write it into the text and measure its letters, and report what
 * it finds by loading pictures from another server.
 */
const READABLE =
  /(?:v?align|alt|border|class|(?:col|row)span|dir|for|height|id|lang|name|rel|role|scope|size|start|tabindex|target|title|type|width|(?:aria|x)-[\w-]+|data-(?![\w-]*(?:href|original|poster|src))[\w-]+)(?=[\s=~^$*,)]|\|=)/
    .source;
/**
 * Matches selectors that read other attributes or find out what stands around the text, and parts of elements that
 * browsers may show above the whole page, such as the list of a field.
 */
const UNSAFE_SELECTOR = new RegExp(
  `\\[(?!${READABLE})[^\\]]*=|::(?!-|after|before|file-|first-|marker|placeholder|selection)|:scope|[^,\\s]\\s*&`,
  'i',
);
const UNSAFE_VALUE = new RegExp(`attr\\((?!\\s*${READABLE})`, 'i');
const ESCAPED = /\\(?:([\da-f]{1,6})\s?|([^]))/gi;

/**
 * Limits the rules of a style sheet to the element around it. Otherwise, they could hide the app's own buttons.
 *
 * @returns Styles that don't affect other elements, even if they are parsed again.
 */
export function keepInside(css: string): string {
  const sheet = new CSSStyleSheet();
  // Parsed first, as the text could end the block into which it is put.
  sheet.replaceSync(css);
  removeUnsafe(sheet);
  const rules = Array.from(sheet.cssRules, (rule) => {
    if (isInside(rule)) return rule.cssText;
    // If the app has an animation with the same name, it is preferred to one in a layer.
    return rule instanceof CSSKeyframesRule ? `@scope { @layer { ${rule.cssText} } }` : `@scope { ${rule.cssText} }`;
  });
  const kept = rules.join(' ').replaceAll('</', '<\\/');
  // Safari doesn't escape the names of properties and animations that it writes, so other rules could come out of them.
  sheet.replaceSync(kept);
  const written = textOf(sheet);
  removeUnsafe(sheet);
  return textOf(sheet) === written && Array.from(sheet.cssRules).every(isInside) ? kept : '';
}

const textOf = ({ cssRules }: CSSStyleSheet): string => Array.from(cssRules, ({ cssText }) => cssText).join();
const isInside = ({ cssText }: CSSRule): boolean => cssText.startsWith('@scope {');

/** Whether a style reads attributes in which the app may have written the user's token. */
export function isUnsafeStyle(style: string): boolean {
  // letters can be written as numbers
  const plain = style.replace(ESCAPED, (_, code?: string, character = '') =>
    code ? String.fromCodePoint(parseInt(code, 16) % 0x110000) : (character as string),
  );
  return UNSAFE_VALUE.test(plain);
}

/** Also removes rules that always affect the whole page, such as fonts and properties for the app's colours. */
function removeUnsafe(group: CSSStyleSheet | CSSGroupingRule | CSSStyleRule): void {
  const hasAnimations = group instanceof CSSStyleSheet || group instanceof CSSLayerBlockRule;
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index];
    // has no effect here, and can't be deleted while there are other rules
    if (rule instanceof CSSNamespaceRule) continue;
    const holdsRules = rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule;
    const isAllowed = holdsRules
      ? !UNSAFE_SELECTOR.test(selectorOf(rule)) && !looksAround(selectorOf(rule))
      : // some browsers don't have this type
        String(rule) === '[object CSSNestedDeclarations]' || (hasAnimations && rule instanceof CSSKeyframesRule);
    const look = 'style' in rule ? (rule as CSSStyleRule).style.cssText : holdsRules ? '' : rule.cssText;
    if (!isAllowed || isUnsafeStyle(look)) group.deleteRule(index);
    else if (holdsRules) removeUnsafe(rule);
  }
}

function selectorOf(rule: CSSStyleRule | CSSGroupingRule): string {
  if (rule instanceof CSSStyleRule) return rule.selectorText;
  // some browsers don't have the type `CSSScopeRule`
  return 'start' in rule ? `${(rule as CSSScopeRule).start} ${(rule as CSSScopeRule).end}` : '';
}

/**
 * Whether there is a blank or "&" in the brackets of a selector. In "p:is(a b)", "a" can stand around the text, while
 * "a b" only finds what is in it.
 */
function looksAround(selector: string): boolean {
  const plain = selector.replace(/\\[^]/g, '').replace(/"[^"]*"|, /g, '');
  return plain.split(/[\s&]/).some((part) => part.split('(').length !== part.split(')').length);
}
