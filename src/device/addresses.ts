/** Addresses that bring their own content or script, and so would run with the app's rights. */
const UNSAFE_SCHEMES = ['javascript:', 'data:', 'vbscript:'];

/** @throws when an address must not be opened, or is none. */
export function checkAddress(url: string): URL {
  const address = new URL(url, document.baseURI);
  if (UNSAFE_SCHEMES.includes(address.protocol)) throw new Error('Such an address cannot be opened.');

  return address;
}
