/**
 * Finds comments that begin with "//". Texts and addresses may also contain "//", so these are matched first and kept.
 */
const LINE_COMMENTS = /("(?:[^"\\]|\\[^])*"|'(?:[^'\\]|\\[^])*'|url\((?!\s*["'])[^)]*\)|\/\*[^]*?\*\/)|\/\/.*/gi;

/** The parts of a selector between its commas. Commas in brackets don't count. */
const SELECTORS = /(?:\((?:[^()]|\([^()]*\))*\)|\[[^\]]*\]|[^,])+/g;

/** Changes a style sheet so that it only applies to elements inside those that the prefix selects. */
export function prefixCSS(css: string, prefix: string): string {
  if (!css || !prefix) return css;

  // This ignores `@import`, which is wanted here, as imported styles could not be limited.
  const sheet = new CSSStyleSheet();
  // CSS doesn't have such comments, but people write them
  sheet.replaceSync(css.replace(LINE_COMMENTS, '$1'));
  return prefixRules(sheet.cssRules, prefix);
}

function prefixRules(rules: CSSRuleList, prefix: string): string {
  return Array.from(rules, (rule) => {
    if (rule instanceof CSSStyleRule) {
      rule.selectorText = (rule.selectorText.match(SELECTORS) ?? [])
        .map((selector) => `${prefix} ${selector.trim()}`)
        .join(', ');
    } else if (rule instanceof CSSGroupingRule) {
      return `${rule.cssText.split('{', 1)[0]}{\n${prefixRules(rule.cssRules, prefix)}\n}`;
    }
    return rule.cssText;
  }).join('\n');
}
