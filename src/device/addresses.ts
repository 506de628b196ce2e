/** Schemes of addresses that contain a script or a page themselves. These would run with the rights of the app. */
const UNSAFE_SCHEMES = ['javascript:', 'data:', 'vbscript:'];

/** @throws If the address is invalid or must not be opened. */
export function checkAddress(url: string): URL {
  const address = new URL(url, document.baseURI);
  if (UNSAFE_SCHEMES.includes(address.protocol)) throw new Error('Such an address cannot be opened.');

  return address;
}
