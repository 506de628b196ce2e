/*
 * Shows a position as text with a link to a map, and offers inputs for it when an entry is edited.
 * At the start, the stored contents are read into two numbers first, as the link and the initial
 * values of the inputs are made from these. In search mode, there is a control for the field as a
 * whole. The position of the device goes straight into the two controls and leaves the numbers and
 * the link as they are.
 */
import { Component, NgModule } from '@angular/core';
import type { SafeUrl } from '@angular/platform-browser';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreGeolocation, CoreGeolocationError, CoreGeolocationErrorReason } from '@/core/services/geolocation';
import { CorePlatform } from '@/core/services/platform';
import { DomSanitizer } from '@/core/singletons';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import type { AddonModDataEntryContent } from '../../../types';
import { readCoordinate } from '../coordinate';

/**
 * Web page with a map, for iPhones and computers. These can't open "geo:" addresses. The page uses the parameters "ll"
 * and "near". On an iPhone, it opens the app for maps.
 */
const MAPS_PAGE = 'https://maps.apple.com/';
/**
 * Decimals in the text and in the link. Values are rounded or filled up with zeros, so 151.2
 * becomes 151.2000.
 */
const DIGITS = 4;

const REASONS = {
  [CoreGeolocationErrorReason.PERMISSION_DENIED]: 'addon.mod_data.locationpermissiondenied',
  [CoreGeolocationErrorReason.LOCATION_NOT_ENABLED]: 'addon.mod_data.locationnotenabled',
};

@Component({
  selector: 'addon-mod-data-field-latlong',
  templateUrl: './latlong.html',
  styleUrl: './latlong.scss',
  standalone: false,
})
export class AddonModDataFieldLatlongComponent extends AddonModDataFieldPluginBaseComponent {
  north?: number;
  east?: number;
  link: SafeUrl = '';
  /** Whether the device can determine its position. */
  locationServicesEnabled = false;

  get latitude() {
    return this.getControl('0');
  }

  get longitude() {
    return this.getControl('1');
  }

  formatLatLong(north?: number, east?: number): string {
    // Empty only if both numbers are missing. A single missing one counts as 0, so 5 without a
    // longitude gives "5.0000°N 0.0000°E".
    if (north === undefined && east === undefined) return '';
    const [latitude, longitude] = [north ?? 0, east ?? 0];
    // The letter stands for the sign, so the number is shown without it: -33.8688 and 151.2093
    // give "33.8688°S 151.2093°E".
    const format = (value: number): string => Math.abs(value).toFixed(DIGITS);
    return `${format(latitude)}°${latitude < 0 ? 'S' : 'N'} ${format(longitude)}°${longitude < 0 ? 'W' : 'E'}`;
  }

  /** A link that opens the place in a map. It can be trusted, as it only contains two numbers. */
  getLatLongLink(north?: number, east?: number): SafeUrl {
    if (north === undefined && east === undefined) return '';
    const place = [north ?? 0, east ?? 0].map((value) => value.toFixed(DIGITS)).join();
    const url = CorePlatform.isAndroid() ? `geo:${place}` : `${MAPS_PAGE}?ll=${place}&near=${place}`;
    return DomSanitizer.bypassSecurityTrustUrl(url);
  }

  async getLocation(event: Event): Promise<void> {
    event.preventDefault();
    const modal = await CoreDomUtils.showModalLoading('addon.mod_data.gettinglocation', true);
    try {
      const { latitude, longitude } = await CoreGeolocation.getCoordinates();
      // The controls exist only after init() has added them in edit mode, hence the optional
      // calls.
      this.latitude?.setValue(latitude);
      this.longitude?.setValue(longitude);
    } catch (error) {
      if (error instanceof CoreGeolocationError) void CoreDomUtils.showErrorModal(REASONS[error.reason], true);
      else void CoreDomUtils.showErrorModalDefault(error, 'Error getting location');
    } finally {
      // Runs after a failure as well. The error messages above aren't awaited, so the loading
      // message doesn't stay until they are closed.
      void modal.dismiss();
    }
  }

  protected override async init(): Promise<void> {
    const { field, value } = this;
    // Must come before the controls are added, as it sets the numbers that they start with.
    if (value) this.updateValue(value);
    if (this.searchMode) this.addControl(controlName(field));
    if (!this.editMode) return;

    this.addControl(controlName(field, '0'), this.north);
    this.addControl(controlName(field, '1'), this.east);
    // Comes last, so that the controls are there already while the answer is pending.
    this.locationServicesEnabled = await CoreGeolocation.canRequest();
  }

  protected override updateValue(value?: AddonModDataEntryContent): void {
    super.updateValue(value);
    this.north = readCoordinate(value?.content);
    this.east = readCoordinate(value?.content1);
    // Kept in a field, as each call creates a new link object. It must be renewed whenever the
    // numbers change.
    this.link = this.getLatLongLink(this.north, this.east);
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldLatlongComponent] })
export class AddonModDataFieldLatlongModule {}
