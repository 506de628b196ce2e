/** The address of the content stays valid for this time, in milliseconds, as the browser may begin late with saving. */
const SAVING_STARTS_WITHIN = 60_000;

/**
 * Lets the user save a file. Needs the content instead of an address, as such downloads don't go through the service
 * worker, and only that can read the device's files.
 */
export function saveFile(content: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), SAVING_STARTS_WITHIN);
}
