import { CoreApp } from '@/core/services/app';

/** Where to go after the page was reloaded: the first route guard asks for it. */
export function consumeStorageRedirect(): void {
  CoreApp.consumeStorageRedirect();
}
