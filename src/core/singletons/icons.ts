import { CoreConstants } from '@/core/constants';
import { ICON_ALIASES } from './icons/aliases';
import { CoreLogger } from './logger';

const FONT = 'font-awesome';

/** CSS classes that name a style of icons, and the folder of that style. */
const STYLES: Record<string, string> = {
  fas: 'solid',
  far: 'regular',
  fab: 'brands',
  solid: 'solid',
  regular: 'regular',
  light: 'regular',
  brands: 'brands',
};

/** CSS classes that change how an icon looks, such as "fa-lg" or "fa-rotate-90". This lists their first words. */
const MODIFIERS = ['2xs', 'xs', 'sm', 'lg', 'xl', '2xl', 'fw', 'sharp', 'rotate'];
/** The same for words that names of icons begin with as well. So these only count when the whole class matches. */
const WHOLE_MODIFIERS =
  /^(\d+x|spin(-.+)?|pulse|beat(-fade)?|bounce|fade|shake|inverse|border|flip(-.+)?|pull-.+|stack(-\d+x)?|ul|li)$/;

/** Finds the files of the app's icons. */
export class CoreIcons {
  /** The current names of icons that were renamed, by their old names. */
  static readonly ALIASES = { ...ICON_ALIASES };

  /**
   * Whether the file of an icon exists. Only used if the developer tools are enabled, for a warning about missing
   * icons.
   */
  protected static readonly DEV_ICONS_STATUS: Record<string, Promise<boolean>> = {};
  protected static readonly logger = CoreLogger.getInstance('CoreIcons');

  /** The name of an icon's file, and the style that the name asks for, if any. Accepts old names of icons as well. */
  static async getFontAwesomeIconFileName(icon: string): Promise<{ fileName: string; newLibrary?: string }> {
    const { name, ...file } = this.findFile(icon);
    if (name !== file.fileName)
      this.logger.error(`Icon ${name} is an alias of ${file.fileName}, please use the new name.`);
    return file;
  }

  /** The same at once, and without a hint for developers. Also answers the name without its style. */
  static findFile(icon: string): { name: string; fileName: string; newLibrary?: string } {
    const newLibrary = icon.endsWith('-o') ? 'regular' : undefined;
    const name = newLibrary ? icon.slice(0, -2) : icon;
    return { name, fileName: Object.hasOwn(this.ALIASES, name) ? this.ALIASES[name] : name, newLibrary };
  }

  /** The path of an icon's file. */
  static getIconSrc(font: string, library: string, icon: string): string {
    return `assets/fonts/${font}/${library}/${icon}.svg`;
  }

  /** Logs a warning for developers if an icon has no file. */
  static async validateIcon(name: string, src: string): Promise<void> {
    if (!CoreConstants.enableDevTools) return;
    this.DEV_ICONS_STATUS[src] ??= fetch(src).then(
      // instead of an error, some servers answer with a page
      async (response) => response.ok && (await response.text()).includes('<svg'),
      () => false,
    );
    if (!(await this.DEV_ICONS_STATUS[src])) this.logger.error(`Icon ${name} not found`);
  }

  /**
   * If the classes of an element name an icon, replaces the element by the app's own icon. Leaves other elements
   * unchanged.
   */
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
