import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreNetwork } from '@/core/services/network';
import { Zone } from '@/core/singletons';

/** Tells pages whether the device can sync at the moment. */
export class CoreSettingsConnection {
  /** Whether the user only wants to sync over Wi-Fi. */
  dataSaver = false;
  isOnline = true;
  limitedConnection = false;

  private readonly subscription = CoreNetwork.onChange().subscribe(() => Zone.run(() => this.update()));

  constructor() {
    this.update();
  }

  /** Whether the connection doesn't allow a sync. */
  get mustWait(): boolean {
    return !this.isOnline || (this.dataSaver && this.limitedConnection);
  }

  /** Key of the text that tells the user what to do then. */
  get advice(): string {
    return this.isOnline ? 'core.settings.connectwifitosync' : 'core.settings.connecttosync';
  }

  async loadDataSaver(): Promise<void> {
    this.dataSaver = !!(await CoreConfig.get<boolean | number>(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, true));
  }

  destroy(): void {
    this.subscription.unsubscribe();
  }

  private update(): void {
    this.isOnline = CoreNetwork.isOnline();
    this.limitedConnection = this.isOnline && CoreNetwork.isNetworkAccessLimited();
  }
}
