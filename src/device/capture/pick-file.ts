/**
 * Lets the user pick a file through the browser. Nothing when cancelled.
 *
 * @param accept MIME types, joined by ",".
 * @param capture whether a phone should record a new one instead.
 */
export async function pickFile(accept = '', capture = false): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  input.hidden = true;
  if (capture) input.setAttribute('capture', 'environment');
  document.body.append(input); // some browsers forget it otherwise

  try {
    return await new Promise((resolve) => {
      input.addEventListener('change', () => resolve(input.files?.[0]));
      input.addEventListener('cancel', () => resolve(undefined));
      // Rejects when the last tap is too long ago. A `click()` would leave the caller waiting then, in Safari as soon as
      // the app has asked for anything since the tap.
      input.showPicker();
    });
  } finally {
    input.remove();
  }
}
