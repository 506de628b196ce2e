/** Helpers on texts. */
export class CoreText {
  static removeEndingSlash(text: string = ''): string {
    // Only one slash goes: "a//" becomes "a/", and "/" becomes empty.
    return text.replace(/\/$/, '');
  }

  static addStartingSlash(text: string = ''): string {
    return text.startsWith('/') ? text : `/${text}`;
  }
}
