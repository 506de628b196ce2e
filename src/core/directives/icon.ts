import { Directive, ElementRef, HostAttributeToken, inject, Input, type OnChanges } from '@angular/core';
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

const BLANK = 'data:image/svg+xml;utf8,<svg xmlns="http://www.w3.org/2000/svg"></svg>';
let isBlankKnown = false;

/**
 * Lets templates name icons by their family: "fas-star", "far-star", "fab-python", "fam-cloud-done", or "star" for an
 * icon of the UI kit.
 */
@Directive({ selector: 'ion-icon[name]', standalone: false })
export class CoreIconDirective implements OnChanges {
  @Input() name?: string | null;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    introduceBlank();
    // When the icon element of Ionic 9.0.5 gets a name, it looks for a file of Ionic with that name at once, unless it
    // has a `src`.
    this.element.setAttribute('src', BLANK);
    this.show(inject(new HostAttributeToken('name'), { optional: true }));
  }

  ngOnChanges(): void {
    this.show(this.name);
  }

  private show(givenName?: string | null): void {
    if (!givenName) return;
    const src = getIconSrcByName(givenName);
    if (!src) return this.element.removeAttribute('src');

    this.element.setAttribute('src', src);
    const library = getLibrary(givenName);
    if (library) void this.followNewName(givenName, library, src);
  }

  /** Icons may have got new names. This shows the icon that has the new name. */
  private async followNewName(name: string, library: string, src: string): Promise<void> {
    const { fileName, newLibrary } = await CoreIcons.getFontAwesomeIconFileName(withStyle(name).slice(PREFIX_LENGTH));
    const currentSrc = CoreIcons.getIconSrc(FONT, newLibrary ?? library, fileName);
    if (currentSrc !== src && this.element.getAttribute('src') === src) this.element.setAttribute('src', currentSrc);
    void CoreIcons.validateIcon(withStyle(name), currentSrc);
  }
}

/** The file of an icon, by the name that templates use. Undefined for icons of the UI kit. */
export function getIconSrcByName(name: string): string | undefined {
  const library = getLibrary(name);
  if (library) return CoreIcons.getIconSrc(FONT, library, withStyle(name).slice(PREFIX_LENGTH));
  return name.startsWith(OWN_PREFIX) || OWN_NAMES.includes(name)
    ? `${OWN_ICONS}${name.replace(OWN_PREFIX, '')}.svg`
    : undefined;
}

const getLibrary = (name: string): string | undefined => LIBRARIES[withStyle(name).slice(0, PREFIX_LENGTH)];

/** "fa-star" is another name for "fas-star". */
const withStyle = (name: string): string => name.replace(/^fa-/, 'fas-');

/**
 * The first time that the icon element of Ionic 9.0.5 gets an address, it loads it, and may show it after a later one
 * has been set. So the empty icon is loaded once, before any real icon needs it.
 */
function introduceBlank(): void {
  if (isBlankKnown) return;
  isBlankKnown = true;
  const icon = document.createElement('ion-icon');
  icon.hidden = true;
  icon.setAttribute('src', BLANK);
  document.body.append(icon);
  void customElements
    .whenDefined('ion-icon')
    .then(() => icon.componentOnReady())
    .then(() => icon.remove());
}
