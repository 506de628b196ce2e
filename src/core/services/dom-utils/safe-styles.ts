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

/** Removes what holds for the whole page wherever it stands: fonts, and properties such as those of the app's colours. */
function removeUnbound(group: CSSStyleSheet | CSSGroupingRule): void {
  const hasAnimations = group instanceof CSSStyleSheet || group instanceof CSSLayerBlockRule;
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index];
    if (rule instanceof CSSStyleRule || hasAnimations && rule instanceof CSSKeyframesRule) continue;
    if (rule instanceof CSSGroupingRule) removeUnbound(rule);
    else group.deleteRule(index);
  }
}
