import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreNetwork } from '@/core/services/network';
import { Zone } from '@/core/singletons';

/** Whether the device can synchronise, for the pages that offer it. */
export class CoreSettingsConnection {
  /** Whether the user wants to synchronise only where data cost nothing. */
  dataSaver = false;
  isOnline = true;
  limitedConnection = false;

  private readonly subscription = CoreNetwork.onChange().subscribe(() => Zone.run(() => this.update()));

  constructor() {
    this.update();
  }

  /** Whether the connection does not allow to synchronise. */
  get mustWait(): boolean {
    return !this.isOnline || (this.dataSaver && this.limitedConnection);
  }

  /** Key of the text that says what to do about it. */
  get advice(): string {
    return this.isOnline ? 'core.settings.connectwifitosync' : 'core.settings.connecttosync';
  }

  async loadDataSaver(): Promise<void> {
    this.dataSaver = !!await CoreConfig.get<boolean | number>(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, true);
  }

  destroy(): void {
    this.subscription.unsubscribe();
  }

  private update(): void {
    this.isOnline = CoreNetwork.isOnline();
    this.limitedConnection = this.isOnline && CoreNetwork.isNetworkAccessLimited();
  }
}
