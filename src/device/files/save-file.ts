/** How long a browser may take to begin with saving a file, in milliseconds. */
const SAVING_STARTS_WITHIN = 60_000;

/** Takes the content, and not its address: the service worker doesn't see the requests of a link that saves. */
export function saveFile(content: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), SAVING_STARTS_WITHIN);
}
