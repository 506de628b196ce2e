import { CoreApp } from '@/core/services/app';

/** If the app has reloaded itself in order to open a page, reads which one. The first route guard then goes there. */
export function consumeStorageRedirect(): void {
  CoreApp.consumeStorageRedirect();
}
