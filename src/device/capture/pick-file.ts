/**
 * Lets the user choose a file with the browser's dialog. Answers `undefined` if the user cancels.
 *
 * @param accept MIME types, joined by ",".
 * @param capture Whether phones should open the camera instead.
 */
export async function pickFile(accept = '', capture = false): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  input.hidden = true;
  if (capture) input.setAttribute('capture', 'environment');
  // some browsers forget the field, and so the chosen file, if it isn't part of the page
  document.body.append(input);

  try {
    return await new Promise((resolve) => {
      input.addEventListener('change', () => resolve(input.files?.[0]));
      input.addEventListener('cancel', () => resolve(undefined));
      // Rejects if the last tap was too long ago. With `click()`, nothing would happen then, and the caller would wait
      // forever. In Safari, the tap already counts as too old when the app has sent a request since.
      input.showPicker();
    });
  } finally {
    input.remove();
  }
}
