import { Injectable } from '@angular/core';
import { firstValueFrom, map, race, from, take } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { Diagnostics, makeSingletonProxy, Position } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { PermissionStatus } from '@/device';
import { CoreApp } from './app';
import { CorePlatform } from './platform';
import { CoreUtils } from './utils';

export enum CoreGeolocationErrorReason {
  PERMISSION_DENIED = 'permission-denied',
  LOCATION_NOT_ENABLED = 'location-not-enabled',
}

export class CoreGeolocationError extends CoreError {
  constructor(readonly reason: CoreGeolocationErrorReason) {
    super(`Location not available: ${reason}`);
  }
}

/** The longest time for finding the position, and for a visit to the location settings. In milliseconds. */
const TIMEOUT = 30000;

/**
 * On some devices, the app is in the background while the user is asked for the permission. This is how long to wait
 * after that, in milliseconds.
 */
const PROMPT_TIMEOUT = 500;

/** Finds the position of the device. */
@Injectable({ providedIn: 'root' })
export class CoreGeolocationProvider {
  private readonly logger = CoreLogger.getInstance('CoreGeolocationProvider');

  /**
   * The position of the device. Asks for the permission if necessary. Rejects with a `CoreGeolocationError` when the
   * user refuses.
   */
  async getCoordinates(): Promise<GeolocationCoordinates> {
    try {
      this.logger.log('Getting coordinates.');
      await this.authorizeLocation();
      await this.enableLocation();
      this.logger.log('Getting coordinates: authorized and enabled.');

      const { coords } = await Position.getCurrentPosition({ enableHighAccuracy: true, timeout: TIMEOUT });
      this.logger.log('Coordinates retrieved');

      return coords;
    } catch (error) {
      this.logger.log('Error getting coordinates.', error);
      throw isPermissionDenied(error) ? new CoreGeolocationError(CoreGeolocationErrorReason.PERMISSION_DENIED) : error;
    }
  }

  /** Makes sure that the app has the permission to read the position. */
  async authorizeLocation(): Promise<void> {
    await this.checkAuthorization(false);
  }

  /** Makes sure that location services are switched on. */
  async enableLocation(): Promise<void> {
    if (await Diagnostics.isLocationEnabled()) return;
    if (!CorePlatform.isIOS()) {
      Diagnostics.switchToLocationSettings();
      await CoreApp.waitForResume(TIMEOUT);
      if (await Diagnostics.isLocationEnabled()) return;
    }
    throw new CoreGeolocationError(CoreGeolocationErrorReason.LOCATION_NOT_ENABLED);
  }

  /** Whether the device can find its position. */
  async canRequest(): Promise<boolean> {
    return CoreUtils.promiseWorks(Diagnostics.getLocationAuthorizationStatus());
  }

  async requestLocationAuthorization(): Promise<void> {
    const request = Diagnostics.requestLocationAuthorization();
    if (!CorePlatform.isIOS()) {
      await request;
      return;
    }
    // If the app goes to the background, the question disappears without an answer.
    const interrupted = CorePlatform.pause.pipe(
      take(1),
      map(() => {
        throw new CoreSilentError('Location authorization was interrupted');
      }),
    );
    await firstValueFrom(race(from(request), interrupted));
  }

  /** @param asked Whether the user was just asked, so that this doesn't ask again. */
  private async checkAuthorization(asked: boolean): Promise<void> {
    const status = await Diagnostics.getLocationAuthorizationStatus();
    this.logger.log(`Authorize location: status ${status}`);

    if (status === PermissionStatus.GRANTED || status === PermissionStatus.GRANTED_WHEN_IN_USE) return;
    if (asked || (status !== PermissionStatus.NOT_REQUESTED && status !== PermissionStatus.DENIED_ONCE)) {
      throw new CoreGeolocationError(CoreGeolocationErrorReason.PERMISSION_DENIED);
    }

    this.logger.log('Request location authorization.');
    await this.requestLocationAuthorization();
    this.logger.log('Location authorization granted.');
    await CoreApp.waitForResume(PROMPT_TIMEOUT);
    await this.checkAuthorization(true);
  }
}

/**
 * Whether the error means that the user has refused the permission. The device's errors have their own code for that.
 */
function isPermissionDenied(error: unknown): boolean {
  return (
    typeof error === 'object' &&
    error !== null &&
    'code' in error &&
    'PERMISSION_DENIED' in error &&
    error.code === error.PERMISSION_DENIED
  );
}

export const CoreGeolocation = makeSingletonProxy(CoreGeolocationProvider);
