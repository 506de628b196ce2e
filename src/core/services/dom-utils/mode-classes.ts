/** Whether the document has a class for a mode, such as "dark" or "core-offline". */
export function hasModeClass(className: string): boolean {
  return document.documentElement.classList.contains(className);
}

export function getModeClasses(): string[] {
  return Array.from(document.documentElement.classList);
}

/**
 * Switches a mode of the document on or off.
 *
 * @param options.includeLegacy Whether the body also gets the class, as some older styles need it there.
 */
export function toggleModeClass(className: string, enable = false, options: { includeLegacy?: boolean } = {}): void {
  document.documentElement.classList.toggle(className, enable);
  document.body.classList.toggle(className, enable && !!options.includeLegacy);
}
