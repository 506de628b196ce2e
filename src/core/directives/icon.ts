import { Directive, ElementRef, inject, Input, type OnChanges } from '@angular/core';
import { CoreIcons } from '@/core/singletons/icons';

const FONT = 'font-awesome';

/** The styles of the font by the prefix of a name. */
const LIBRARIES: Record<string, string> = { 'fas-': 'solid', 'far-': 'regular', 'fab-': 'brands' };
const PREFIX_LENGTH = 4;

/**
 * The folder of the app's own icons. The UI kit only looks for an icon in its own files when its name has no folder.
 */
const OWN_ICONS = 'assets/img/icons/';
const OWN_PREFIX = 'fam-';
const OWN_NAMES = ['kestro-swipe-navigation', 'kestro-agg_mean', 'kestro-agg_sum'];

/**
 * Lets templates name icons by their family: "fas-star", "far-star", "fab-python", "fam-cloud-done", or "star" for an
 * icon of the UI kit.
 */
@Directive({ selector: 'ion-icon[name]', standalone: false })
export class CoreIconDirective implements OnChanges {
  @Input() name?: string | null;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges(): void {
    const { name } = this;
    if (!name) return;
    const src = kitIcons.has(name) ? undefined : getIconSrcByName(name);
    if (!src) return this.element.removeAttribute('src');

    this.element.setAttribute('src', src);
    if (getLibrary(name)) void warnDevelopers(withStyle(name), src);
  }
}

async function warnDevelopers(name: string, src: string): Promise<void> {
  await CoreIcons.getFontAwesomeIconFileName(name.slice(PREFIX_LENGTH));
  await CoreIcons.validateIcon(name, src);
}

/** The file of an icon, by the name that templates use. Undefined for icons of the UI kit. */
export function getIconSrcByName(name: string): string | undefined {
  const library = getLibrary(name);
  if (library) {
    const { fileName, newLibrary } = CoreIcons.findFile(withStyle(name).slice(PREFIX_LENGTH));
    return CoreIcons.getIconSrc(FONT, newLibrary ?? library, fileName);
  }
  return name.startsWith(OWN_PREFIX) || OWN_NAMES.includes(name)
    ? `${OWN_ICONS}${name.replace(OWN_PREFIX, '')}.svg`
    : undefined;
}

const getLibrary = (name: string): string | undefined => LIBRARIES[withStyle(name).slice(0, PREFIX_LENGTH)];

/** "fa-star" is another name for "fas-star". */
const withStyle = (name: string): string => name.replace(/^fa-/, 'fas-');

/** The icons that the icon element of Ionic finds by their names, without loading a file of its own. */
const kitIcons = getKitIcons();

/** Adds icons to the app's scripts, so that they need not be loaded. The parameter has their SVG by their names. */
export function includeIcons(icons: Record<string, string>): void {
  for (const [name, svg] of Object.entries(icons)) kitIcons.set(name, `data:image/svg+xml;utf8,${svg}`);
}

/**
 * The icon element of Ionic 9.0.5 looks for a file as soon as it has a name, which may be before this directive exists.
 * Whatever it finds then, it shows, even if that comes later than what it is told next. So it has to find the same.
 */
function getKitIcons(): Map<string, string> {
  const kit = ((window as { Ionicons?: { map?: Map<string, string> } }).Ionicons ??= {});
  const icons = (kit.map ??= new Map<string, string>());
  const get = icons.get.bind(icons);
  icons.get = (name) => get(name) ?? getIconSrcByName(name);
  return icons;
}
