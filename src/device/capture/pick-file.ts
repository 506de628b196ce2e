/**
 * Lets the user pick a file through the browser. Nothing when cancelled.
 *
 * @param accept MIME types, joined by ",".
 * @param capture whether a phone should record a new one instead.
 */
export async function pickFile(accept = '', capture = false): Promise<File | undefined> {
  // without a recent tap the browser shows nothing, and would leave the caller waiting
  if (navigator.userActivation?.isActive === false) throw new Error('Files can be picked only right after a tap.');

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
      input.click();
    });
  } finally {
    input.remove();
  }
}
