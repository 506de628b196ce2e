/**
 * Selectors that find out what the rest of the page says, or a part of an attribute that the app has filled in: the addresses of pictures
 * have the user's token in them, and a rule that matches could tell it by loading a picture of its own.
 */
const SPYING = /\[[^\]="]*(?:src|href|poster|style|value)[^\]="]*="|:scope|:has\(|[^,\s]\s*&/i;

/**
 * Lets the rules of a style sheet hold only in the element around it. Elsewhere, they could hide the app's own buttons.
 *
 * @returns Text that stays within its element also when it is parsed again.
 */
export function keepInside(css: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css); // as text it could end the block that it is put into
  removeUnbound(sheet);
  const rules = Array.from(sheet.cssRules, (rule) => {
    if (rule.cssText.startsWith('@scope {')) return rule.cssText;
    // the app's own animations of the same name win over one in a layer
    return rule instanceof CSSKeyframesRule ? `@scope { @layer { ${rule.cssText} } }` : `@scope { ${rule.cssText} }`;
  });
  return rules.join(' ').replaceAll('</', '<\\/');
}

/**
 * Removes what holds for the whole page wherever it stands, as fonts and properties such as those of the app's colours do, and what looks
 * where it should not.
 */
function removeUnbound(group: CSSStyleSheet | CSSGroupingRule | CSSStyleRule): void {
  const hasAnimations = group instanceof CSSStyleSheet || group instanceof CSSLayerBlockRule;
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index];
    const holdsRules = rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule;
    if (holdsRules && !SPYING.test(selectorOf(rule))) removeUnbound(rule);
    else if (holdsRules || !(group instanceof CSSStyleRule || hasAnimations && rule instanceof CSSKeyframesRule)) group.deleteRule(index);
  }
}

function selectorOf(rule: CSSStyleRule | CSSGroupingRule): string {
  if (rule instanceof CSSStyleRule) return rule.selectorText;
  return 'start' in rule ? `${(rule as CSSScopeRule).start} ${(rule as CSSScopeRule).end}` : ''; // not all browsers know the type
}
