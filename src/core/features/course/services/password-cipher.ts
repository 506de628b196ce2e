import { Injectable } from '@angular/core';
import { CoreNative } from '@/core/features/native/services/native';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/** The beginning of all encrypted texts. Texts that were stored before the app had encryption don't have it. */
const MARK = 'encrypted:';
const KEY_NAME = 'activityPasswordsKey';
const KEY_LENGTH = 32;
const NONCE_LENGTH = 12;
const ALGORITHM = 'AES-GCM';

interface Keys {
  encryption: CryptoKey;
  /** The key that the nonce of each text is computed with. */
  signature: CryptoKey;
}

/**
 * Encrypts passwords of activities before they are stored in a database. Each site has its own key, which is deleted
 * with the site. Equal texts of a site give equal results, so that they can be compared.
 */
@Injectable({ providedIn: 'root' })
export class CorePasswordCipherProvider {
  private readonly keys = new Map<string, Promise<Keys>>();

  constructor() {
    // the same account may be added again, and then gets a new key
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) => this.keys.delete(siteId));
  }

  async encrypt(text: string, siteId: string): Promise<string> {
    const { encryption, signature } = await this.getKeys(siteId);
    const data = new TextEncoder().encode(text);
    // The same nonce must never be used for two different texts. It is computed from the text, so that can't happen.
    const nonce = new Uint8Array(await crypto.subtle.sign('HMAC', signature, data)).slice(0, NONCE_LENGTH);
    const encrypted = new Uint8Array(await crypto.subtle.encrypt({ name: ALGORITHM, iv: nonce }, encryption, data));
    return MARK + btoa(String.fromCharCode(...nonce, ...encrypted));
  }

  /** Decrypts a text. Answers an empty text if its key is lost. A text that isn't encrypted is answered unchanged. */
  async decrypt(text: string, siteId: string): Promise<string> {
    if (!text.startsWith(MARK)) return text;

    const { encryption } = await this.getKeys(siteId);
    const bytes = Uint8Array.from(atob(text.slice(MARK.length)), (character) => character.charCodeAt(0));
    try {
      const iv = bytes.slice(0, NONCE_LENGTH);
      const data = bytes.slice(NONCE_LENGTH);
      return new TextDecoder().decode(await crypto.subtle.decrypt({ name: ALGORITHM, iv }, encryption, data));
    } catch {
      // the key is missing after the app was restored from a backup, as backups don't contain secrets
      return '';
    }
  }

  private getKeys(siteId: string): Promise<Keys> {
    const keys =
      this.keys.get(siteId) ??
      this.loadKeys(siteId).catch((error: unknown) => {
        this.keys.delete(siteId); // the next call tries again
        throw error;
      });
    this.keys.set(siteId, keys);
    return keys;
  }

  private async loadKeys(siteId: string): Promise<Keys> {
    const storage = CoreNative.plugin('secureStorage');
    let { [KEY_NAME]: stored } = await storage.get([KEY_NAME], siteId);
    if (!stored) {
      stored = btoa(String.fromCharCode(...crypto.getRandomValues(new Uint8Array(2 * KEY_LENGTH))));
      await storage.store({ [KEY_NAME]: stored }, siteId);
    }
    const bytes = Uint8Array.from(atob(stored), (character) => character.charCodeAt(0));
    const [encryption, signature] = await Promise.all([
      crypto.subtle.importKey('raw', bytes.slice(0, KEY_LENGTH), ALGORITHM, false, ['encrypt', 'decrypt']),
      crypto.subtle.importKey('raw', bytes.slice(KEY_LENGTH), { name: 'HMAC', hash: 'SHA-256' }, false, ['sign']),
    ]);
    return { encryption, signature };
  }
}

export const CorePasswordCipher = makeSingletonProxy(CorePasswordCipherProvider);
