import { CoreConstants } from '@/core/constants';
import { ICON_ALIASES } from './icons/aliases';
import { CoreLogger } from './logger';

const FONT = 'font-awesome';

/** Classes that say which style of an icon is meant. */
const STYLES: Record<string, string> = {
  fas: 'solid', far: 'regular', fab: 'brands', solid: 'solid', regular: 'regular', light: 'regular', brands: 'brands',
};

/** Classes that change how an icon looks, by their first word. */
const MODIFIERS = ['2xs', 'xs', 'sm', 'lg', 'xl', '2xl', 'fw', 'sharp', 'rotate'];
/** The same for words that are also part of icon names. */
const WHOLE_MODIFIERS = /^(\d+x|spin(-.+)?|pulse|beat(-fade)?|bounce|fade|shake|inverse|border|flip(-.+)?|pull-.+|stack(-\d+x)?|ul|li)$/;

/** Finds the files of the app's icons. */
export class CoreIcons {
  /** The current name of each icon, by its former ones. */
  static readonly ALIASES = { ...ICON_ALIASES };

  /** Whether the file of an icon exists. Known only where developers are to be told. */
  protected static readonly DEV_ICONS_STATUS: Record<string, Promise<boolean>> = {};
  protected static readonly logger = CoreLogger.getInstance('CoreIcons');

  /** The file of an icon that may be called by a former name, and the style that the name asks for, if any. */
  static async getFontAwesomeIconFileName(icon: string): Promise<{ fileName: string; newLibrary?: string }> {
    const newLibrary = icon.endsWith('-o') ? 'regular' : undefined;
    const name = newLibrary ? icon.slice(0, -2) : icon;
    if (!Object.hasOwn(this.ALIASES, name)) return { fileName: name, newLibrary };

    const fileName = this.ALIASES[name];
    this.logger.error(`Icon ${name} is an alias of ${fileName}, please use the new name.`);
    return { fileName, newLibrary };
  }

  /** The path of an icon's file. */
  static getIconSrc(font: string, library: string, icon: string): string {
    return `assets/fonts/${font}/${library}/${icon}.svg`;
  }

  /** Tells developers when there is no file for an icon. */
  static async validateIcon(name: string, src: string): Promise<void> {
    if (!CoreConstants.enableDevTools) return;
    this.DEV_ICONS_STATUS[src] ??= fetch(src).then(
      async (response) => response.ok && (await response.text()).includes('<svg'), // a server may answer with a page instead
      () => false,
    );
    if (!await this.DEV_ICONS_STATUS[src]) this.logger.error(`Icon ${name} not found`);
  }

  /** Puts one of the app's icons in the place of an element whose classes name one. Leaves other elements alone. */
  static async replaceCSSIcon(element: Element): Promise<HTMLElement | undefined> {
    const { name, style } = readClasses(element);
    if (!name) return undefined;

    const icon = document.createElement('ion-icon');
    for (const attribute of element.attributes) icon.setAttribute(attribute.name, attribute.value);
    if (!['aria-label', 'aria-labelledby', 'title'].some((attribute) => element.hasAttribute(attribute))) {
      icon.setAttribute('aria-hidden', 'true');
    }

    const { fileName, newLibrary } = await this.getFontAwesomeIconFileName(name);
    const src = this.getIconSrc(FONT, newLibrary ?? style, fileName);
    icon.setAttribute('src', src);
    icon.classList.add('faicon');
    void this.validateIcon(name, src);

    element.replaceWith(icon);
    return icon;
  }
}

function readClasses(element: Element): { name?: string; style: string } {
  let style = 'solid';
  let name: string | undefined;
  for (const className of element.classList) {
    const text = /^fa-([a-z\d-]+)$/i.exec(className)?.[1];
    const word = text ? text.split('-')[0] : /^fa[srb]$/.test(className) ? className : '';
    if (!word) continue;

    if (Object.hasOwn(STYLES, word)) style = STYLES[word];
    else if (text && !MODIFIERS.includes(word) && !WHOLE_MODIFIERS.test(text)) name = text;
  }
  return { name, style };
}
