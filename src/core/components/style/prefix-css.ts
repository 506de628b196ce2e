/** Texts and addresses may hold "//" as well: they are found first, and kept. */
const LINE_COMMENTS = /("(?:[^"\\]|\\[^])*"|'(?:[^'\\]|\\[^])*'|url\((?!\s*["'])[^)]*\)|\/\*[^]*?\*\/)|\/\/.*/gi;

/** Parts between commas, but not those inside brackets. */
const SELECTORS = /(?:\((?:[^()]|\([^()]*\))*\)|\[[^\]]*\]|[^,])+/g;

/** Limits a style sheet to the elements inside those that the prefix selects. */
export function prefixCSS(css: string, prefix: string): string {
  if (!css || !prefix) return css;

  const sheet = new CSSStyleSheet(); // leaves out @import, which could not be limited
  sheet.replaceSync(css.replace(LINE_COMMENTS, '$1')); // CSS has none, but people write them
  return prefixRules(sheet.cssRules, prefix);
}

function prefixRules(rules: CSSRuleList, prefix: string): string {
  return Array.from(rules, (rule) => {
    if (rule instanceof CSSStyleRule) {
      rule.selectorText = (rule.selectorText.match(SELECTORS) ?? []).map((selector) => `${prefix} ${selector.trim()}`).join(', ');
    } else if (rule instanceof CSSGroupingRule) {
      return `${rule.cssText.split('{', 1)[0]}{\n${prefixRules(rule.cssRules, prefix)}\n}`;
    }
    return rule.cssText;
  }).join('\n');
}
