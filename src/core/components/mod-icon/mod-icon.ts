import { Component, ElementRef, inject, Input, type OnChanges, type OnInit, type SimpleChanges } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { isNotOff } from '@/core/directives/flags';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';

const ASSETS = 'assets/img/';
const FALLBACK_TYPE = 'external-tool';

/**
 * The first releases whose icons have the right colours and can be shown unchanged. Older sites got them with an update,
 * and later ones have had them from the start.
 */
const READY_ICONS_SINCE = ['4.0.8', '4.1.3', '4.2'];

/** The icon of an activity: that of the site or, if it can't be loaded, that of the app. */
@Component({
  selector: 'core-mod-icon',
  templateUrl: './mod-icon.html',
  styleUrl: './mod-icon.scss',
  standalone: false,
})
export class CoreModIconComponent implements OnInit, OnChanges {
  /** Type of the activity, such as "quiz". */
  @Input() modname = '';
  /** Name of the type, which is used when the app has none for it. */
  @Input() fallbackTranslation = '';
  /** Id of the activity. The icon is stored together with the files of the activity. */
  @Input() componentId?: number;
  /** Address of the icon that the site gives. */
  @Input() modicon?: string;
  /** Whether the icon has a text for screen readers. */
  @Input({ transform: isNotOff }) showAlt = true;
  /** The purpose of the activity, when its type doesn't tell it. */
  @Input() purpose = 'other';

  icon = '';
  isLocalUrl = true;
  /** Whether the icon is shown in its own colours. */
  noFilter = false;
  modNameTranslated = '';
  linkIconWithComponent = false;

  private legacyIcon = true;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    if (!this.modname && this.modicon) this.modname = this.getComponentName(this.modicon);
    this.modNameTranslated = CoreCourse.translateModuleName(this.modname, this.fallbackTranslation);

    if (CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('4.0')) {
      this.legacyIcon = false;
      const purpose = CoreCourseModuleDelegate.supportsFeature(
        this.modname,
        CoreConstants.FEATURE_MOD_PURPOSE,
        this.purpose,
      );
      if (purpose) this.element.classList.add(purpose);
    }
    this.setIcon();
  }

  ngOnChanges({ modicon }: SimpleChanges): void {
    if (modicon?.previousValue !== undefined) this.setIcon();
  }

  loadFallbackIcon(): void {
    const type = CoreCourse.CORE_MODULES.includes(this.modname) ? this.modname : FALLBACK_TYPE;
    this.isLocalUrl = true;
    this.icon = `${ASSETS}${this.legacyIcon ? 'mod_legacy' : 'mod'}/${type}.svg`;
    this.noFilter = this.keepsColours();
  }

  private setIcon(): void {
    this.icon = this.modicon || this.icon;
    if (!this.icon) return this.loadFallbackIcon();

    this.isLocalUrl = this.icon.startsWith(ASSETS);
    this.linkIconWithComponent =
      !!this.modname && !!this.componentId && !this.isLocalUrl && this.getComponentName(this.icon) !== this.modname;
    this.noFilter = this.keepsColours();
  }

  private keepsColours(): boolean {
    if (this.legacyIcon) return true;
    if (!this.icon || this.isLocalUrl) return false;

    this.icon = CoreTextUtils.decodeHTMLEntities(this.icon);
    const site = CoreSites.getCurrentSite();
    if (!CoreUrlUtils.isThemeImageUrl(this.icon, site?.getURL())) return true;
    // the site wants this icon to be shown in white
    if (CoreUrlUtils.extractUrlParams(this.icon)['filtericon'] === '1') return false;

    const isOwnIcon = !!this.modname && this.getComponentName(this.icon) === this.modname;
    return !isOwnIcon || hasReadyIcons(site);
  }

  /** The type of activity to which an icon of the site's theme belongs. Empty for any other address. */
  private getComponentName(address: string): string {
    if (!CoreUrlUtils.isThemeImageUrl(address, CoreSites.getCurrentSite()?.getURL())) return '';

    const component =
      CoreUrlUtils.extractUrlParams(address)['component'] ??
      /\/theme\/image\.php\/[^/]+\/([^/]+)\/[-0-9]*\//.exec(address)?.[1] ??
      '';
    return ['core', 'theme'].includes(component) ? '' : component.replace(/^mod_/, '');
  }
}

/** Asks for the exact release, as `isVersionGreaterEqualThan` doesn't know the updates of one. */
function hasReadyIcons(site?: CoreSite): boolean {
  const { convertVersionName } = CoreSites;
  const release = CoreSites.getReleaseNumber(site?.getInfo()?.release ?? '');
  const major = CoreSites.getMajorReleaseNumber(release);
  const first = READY_ICONS_SINCE.find((ready) => ready.startsWith(`${major}.`)) ?? READY_ICONS_SINCE.at(-1)!;
  return convertVersionName(release) >= convertVersionName(first);
}
