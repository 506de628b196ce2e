/** Scripts and styles have a hash of their content in their names, so they never change. */
export const BUNDLE = /-([A-Z\d]{8})\.(?:js|css)$/;

/** Whether a script or style sheet has all of its content. Servers may send a half-copied file as if it was whole. */
export async function isIntactBundle(url: string, file: Response): Promise<boolean> {
  const [, hash] = BUNDLE.exec(new URL(url).pathname) ?? [];
  return !hash || (await digest(file)) === hash;
}

/** The hash of a file's content, as the build computes it (tools/build/content-names.mjs). */
export async function digest(file: Response): Promise<string> {
  return digestOf(await file.clone().arrayBuffer());
}

export async function digestOf(content: ArrayBuffer): Promise<string> {
  const hash = await crypto.subtle.digest('SHA-256', content);
  const number = Array.from(new Uint8Array(hash)).reduce((sum, byte) => sum * 256n + BigInt(byte), 0n);
  return number.toString(36).toUpperCase().slice(-8);
}
