import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNative } from '@/core/features/native/services/native';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/** What an encrypted text begins with. Texts from before there was encryption don't. */
const MARK = 'encrypted:';
const KEY_NAME = 'activityPasswordsKey';
const KEY_LENGTH = 32;
const NONCE_LENGTH = 12;
const ALGORITHM = 'AES-GCM';

interface Keys {
  encryption: CryptoKey;
  /** Makes the nonces. */
  signature: CryptoKey;
}

/**
 * Encrypts passwords of activities, for databases. Each site has a key of its own, which goes with the site.
 * Equal texts of a site give equal results, so that they can be compared.
 */
@Injectable({ providedIn: 'root' })
export class CorePasswordCipherProvider {
  private readonly keys = new Map<string, Promise<Keys>>();

  constructor() {
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) => this.keys.delete(siteId)); // the same account may be added again
  }

  async encrypt(text: string, siteId: string): Promise<string> {
    const { encryption, signature } = await this.getKeys(siteId);
    const data = new TextEncoder().encode(text);
    // a nonce must never serve two texts: one that is made from the text can't
    const nonce = new Uint8Array(await crypto.subtle.sign('HMAC', signature, data)).slice(0, NONCE_LENGTH);
    const encrypted = new Uint8Array(await crypto.subtle.encrypt({ name: ALGORITHM, iv: nonce }, encryption, data));
    return MARK + btoa(String.fromCharCode(...nonce, ...encrypted));
  }

  /** The text; empty when its key is lost. A text that is not encrypted stays as it is. */
  async decrypt(text: string, siteId: string): Promise<string> {
    if (!text.startsWith(MARK)) return text;

    const { encryption } = await this.getKeys(siteId);
    const bytes = Uint8Array.from(atob(text.slice(MARK.length)), (character) => character.charCodeAt(0));
    try {
      const iv = bytes.slice(0, NONCE_LENGTH);
      const data = bytes.slice(NONCE_LENGTH);
      return new TextDecoder().decode(await crypto.subtle.decrypt({ name: ALGORITHM, iv }, encryption, data));
    } catch {
      return ''; // as after a restore from a backup, which leaves secrets out
    }
  }

  private getKeys(siteId: string): Promise<Keys> {
    const keys = this.keys.get(siteId) ?? this.loadKeys(siteId).catch((error: unknown) => {
      this.keys.delete(siteId); // the next call tries again
      throw error;
    });
    this.keys.set(siteId, keys);
    return keys;
  }

  private async loadKeys(siteId: string): Promise<Keys> {
    const storage = CoreNative.plugin('secureStorage');
    if (!storage) throw new CoreError('Plugin secureStorage not found.');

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
