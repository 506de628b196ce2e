/** The name of a file as users know it. The names of stored files may end in a hash, which makes them unique. */
export function nameForPeople(url: string): string {
  const { pathname } = new URL(url, location.href);
  return decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1)).replace(
    /(?<=.)_[\da-f]{32}(?=\.[^.]+$|$)/,
    '',
  );
}
