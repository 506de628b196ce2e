/**
 * Matches selectors that can find out attributes that the app has filled in. The addresses of pictures contain the
 * user's token: a rule that only matches a certain beginning could report it by loading a picture from another server.
 */
const SPYING = /\[(?=[^[\]="]*(?:src|href|poster|style|value))[^[\]="]*="|:scope|:has\(|[^,\s]\s*&/i;

/**
 * Limits the rules of a style sheet to the element around it. Otherwise, they could hide the app's own buttons.
 *
 * @returns Styles that don't affect other elements, even if they are parsed again.
 */
export function keepInside(css: string): string {
  const sheet = new CSSStyleSheet();
  // Parsed first, as the text could end the block into which it is put.
  sheet.replaceSync(css);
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
 * that can read attributes.
 */
function removeUnbound(group: CSSStyleSheet | CSSGroupingRule | CSSStyleRule): void {
  const hasAnimations = group instanceof CSSStyleSheet || group instanceof CSSLayerBlockRule;
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index];
    const holdsRules = rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule;
    if (holdsRules && !SPYING.test(selectorOf(rule))) removeUnbound(rule);
    else if (holdsRules || !(group instanceof CSSStyleRule || (hasAnimations && rule instanceof CSSKeyframesRule)))
      group.deleteRule(index);
  }
}

function selectorOf(rule: CSSStyleRule | CSSGroupingRule): string {
  if (rule instanceof CSSStyleRule) return rule.selectorText;
  // some browsers don't have the type `CSSScopeRule`
  return 'start' in rule ? `${(rule as CSSScopeRule).start} ${(rule as CSSScopeRule).end}` : '';
}
