import { FILE_PATH, KEY_FILE_PATH } from '@/protocol';

/** The tokens and access keys of all accounts that the app has used since its start. */
const secrets = new Set<string>();

/** To be called for whatever opens files without a login, so that it is found in texts that leave the app. */
export function rememberSecret(secret?: string): void {
  if (secret) secrets.add(secret);
}

/**
 * Takes the tokens and access keys of the user out of the addresses in a text, whoever has written them and in whatever
 * way. Who has one of them can open all files that the user can open.
 */
export function withoutSecrets(text: string): string {
  for (const secret of secrets) {
    if (!text.includes(secret)) continue;
    const value = secret.replace(/\W/g, '\\$&');
    text = text
      .replace(new RegExp(`${KEY_FILE_PATH.slice(1)}(?:/|%2F)${value}\\b`, 'gi'), FILE_PATH.slice(1))
      .replace(new RegExp(`(?:&(?:amp;)?|%26)?token(?:=|%3D)${value}\\b`, 'gi'), '');
  }
  return text;
}
