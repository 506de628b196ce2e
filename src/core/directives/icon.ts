import { Directive, ElementRef, HostAttributeToken, inject, Input, type OnChanges } from '@angular/core';
import { CoreIcons } from '@/core/singletons/icons';

const FONT = 'font-awesome';

/** The styles of the font by the prefix of a name. */
const LIBRARIES: Record<string, string> = { 'fas-': 'solid', 'far-': 'regular', 'fab-': 'brands' };
const PREFIX_LENGTH = 4;

/** Where this app's own icons are. The kit takes the last one for one of its own. */
const OWN_ICONS = 'assets/img/icons/';
const OWN_PREFIX = 'fam-';
const OWN_NAMES = ['kestro-swipe-navigation', 'kestro-agg_mean', 'kestro-agg_sum'];

const BLANK = 'data:image/svg+xml;utf8,<svg xmlns="http://www.w3.org/2000/svg"></svg>';
let isBlankKnown = false;

/** Lets an icon be named by its family: "fas-star", "far-star", "fab-python", "fam-cloud-done", or "star" for one of the UI kit. */
@Directive({ selector: 'ion-icon[name]', standalone: false })
export class CoreIconDirective implements OnChanges {
  @Input() name?: string | null;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    introduceBlank();
    // The kit looks for a file of its own as soon as it learns of a name, unless there is something to show already.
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

  /** Shows the icon that has taken the place of one with a former name. */
  private async followNewName(name: string, library: string, src: string): Promise<void> {
    const { fileName, newLibrary } = await CoreIcons.getFontAwesomeIconFileName(withStyle(name).slice(PREFIX_LENGTH));
    const currentSrc = CoreIcons.getIconSrc(FONT, newLibrary ?? library, fileName);
    if (currentSrc !== src && this.element.getAttribute('src') === src) this.element.setAttribute('src', currentSrc);
    void CoreIcons.validateIcon(withStyle(name), currentSrc);
  }
}

/** The file of an icon by the name that templates have for it; nothing for those of the UI kit. */
export function getIconSrcByName(name: string): string | undefined {
  const library = getLibrary(name);
  if (library) return CoreIcons.getIconSrc(FONT, library, withStyle(name).slice(PREFIX_LENGTH));
  return name.startsWith(OWN_PREFIX) || OWN_NAMES.includes(name) ? `${OWN_ICONS}${name.replace(OWN_PREFIX, '')}.svg` : undefined;
}

const getLibrary = (name: string): string | undefined => LIBRARIES[withStyle(name).slice(0, PREFIX_LENGTH)];

/** Icons without a style are solid ones. */
const withStyle = (name: string): string => name.replace(/^fa-/, 'fas-');

/** What is new to the kit it shows a moment later, even over what has come since. So it sees this before an icon needs it. */
function introduceBlank(): void {
  if (isBlankKnown) return;
  isBlankKnown = true;
  const icon = document.createElement('ion-icon');
  icon.hidden = true;
  icon.setAttribute('src', BLANK);
  document.body.append(icon);
  void customElements.whenDefined('ion-icon').then(() => icon.componentOnReady()).then(() => icon.remove());
}
