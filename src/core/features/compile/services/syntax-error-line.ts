/**
 * The line of a script at which browsers could not parse it. Answers nothing when the script itself is fine, and only
 * something that it has called has failed so, such as `JSON.parse`.
 *
 * @param error The error with which the script has failed.
 */
export function findSyntaxErrorLine(javascript: string, error: SyntaxError): number | undefined {
  if (isParsable(javascript)) return undefined;

  // Browsers tell the line only of an error that nobody has caught, so this one is reported as if it was such an error.
  let line: number | undefined;
  const readLine = (event: ErrorEvent): void => {
    event.stopImmediatePropagation();
    event.preventDefault();
    line = event.lineno;
  };
  window.addEventListener('error', readLine, true);
  reportError(error);
  window.removeEventListener('error', readLine, true);
  return line;
}

/** Creates a function from the script, but never calls it. So nothing of the script runs. */
function isParsable(javascript: string): boolean {
  try {
    new Function(javascript);
    return true;
  } catch {
    return false;
  }
}
