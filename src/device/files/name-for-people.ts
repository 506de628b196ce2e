/** What people call the file of an address: stored files may end in a digest, which keeps those of one name apart. */
export function nameForPeople(url: string): string {
  const { pathname } = new URL(url, location.href);
  return decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1)).replace(/(?<=.)_[\da-f]{32}(?=\.[^.]+$|$)/, '');
}
