const OWN_BACKGROUNDS = '[style*="background"], [bgcolor]';
const OWN_COLOURS = '[style*="color"], font[color]';

/**
 * Marks elements with their own colours. Authors choose these for a light background, and the style sheet makes them
 * readable in dark mode.
 */
export function markOwnColours(container: HTMLElement): void {
  for (const element of container.querySelectorAll<HTMLElement>(OWN_BACKGROUNDS)) {
    if (hasBackground(element)) element.classList.add('core-own-background');
  }
  for (const element of container.querySelectorAll<HTMLElement>(OWN_COLOURS)) {
    const colour = element.style.color || element.getAttribute('color');
    if (colour && !element.closest('.core-own-background')) element.style.setProperty('--core-own-color', colour);
  }
}

/** Texts from word processors often have background styles that say that there is no background. These don't count. */
function hasBackground(element: HTMLElement): boolean {
  const { backgroundColor, backgroundImage } = element.style;
  if (element.hasAttribute('bgcolor') || backgroundImage.includes('(')) return true;
  return !!backgroundColor && !/^(?:transparent|inherit|initial|unset|rgba\(.*, 0\))$/.test(backgroundColor);
}
