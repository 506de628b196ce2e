/*
 * Declares the pages of the messaging tab and builds the routes to them. Each list page appears
 * twice, under opposite conditions: on a small screen conversations are siblings of the list and
 * replace it, on a wide one they are its children and open within it. The empty path leads to
 * whichever list the guard chooses for the site.
 */
import { inject, NgModule, type Type } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonMessagesBubblesComponent } from './components/bubbles/bubbles';
import { AddonMessagesRowComponent } from './components/row/row';
import { ADDON_MESSAGES_PAGE_NAME } from './constants';
import { AddonMessagesIndexGuard } from './guards/index';
import { AddonMessagesContactsPage } from './pages/contacts/contacts';
import { AddonMessagesContacts35Page } from './pages/contacts-35/contacts-35';
import { AddonMessagesDiscussionPage } from './pages/discussion/discussion';
import { AddonMessagesDiscussions35Page } from './pages/discussions-35/discussions-35';
import { AddonMessagesGroupConversationsPage } from './pages/group-conversations/group-conversations';
import { AddonMessagesSearchPage } from './pages/search/search';

/** The pages from which conversations open: beside them, or on top where the screen is small. */
const LISTS: { path: string; component: Type<unknown>; isTabRoot?: boolean }[] = [
  { path: 'contacts', component: AddonMessagesContactsPage },
  { path: 'index', component: AddonMessagesDiscussions35Page, isTabRoot: true },
  { path: 'contacts-35', component: AddonMessagesContacts35Page },
  { path: 'group-conversations', component: AddonMessagesGroupConversationsPage, isTabRoot: true },
  { path: 'message-search', component: AddonMessagesSearchPage },
];

/**
 * With the prefix "contacts/" this gives "contacts/discussion/user/5" and "contacts/discussion/5",
 * for a person and for a conversation. Without a prefix the same paths can hang below a list or
 * stand alone.
 */
const discussionRoutes = (prefix = ''): Routes => [
  { path: `${prefix}discussion/user/:userId`, component: AddonMessagesDiscussionPage },
  { path: `${prefix}discussion/:conversationId`, component: AddonMessagesDiscussionPage },
];

function getRoutes(): Routes {
  // Just the two lists that can be the first page of the tab get the data; for the others the
  // spread of undefined adds nothing.
  const lists = LISTS.map(({ path, component, isTabRoot }) => ({
    path,
    component,
    ...(isTabRoot && { data: { mainMenuTabRoot: ADDON_MESSAGES_PAGE_NAME } }),
  }));
  // The conditions are passed as functions, so they can be asked again when the size of the screen
  // changes. The discussion routes without a condition serve conversations that are opened without
  // a list. The redirect needs the full match, since an empty path would otherwise match the start
  // of every address.
  return [
    ...conditionalRoutes(
      lists.flatMap((list) => [list, ...discussionRoutes(`${list.path}/`)]),
      () => CoreScreen.isMobile,
    ),
    ...conditionalRoutes(
      lists.map((list) => ({ ...list, children: discussionRoutes() })),
      () => CoreScreen.isTablet,
    ),
    ...discussionRoutes(),
    {
      path: 'message-settings',
      // Fetched when the settings are first opened, so the lists and conversations don't wait for
      // them.
      loadChildren: async () => (await import('./messages-settings-lazy.module')).AddonMessagesSettingsLazyModule,
    },
    ...buildTabMainRoutes({
      pathMatch: 'full',
      // as a guard of the route, it would end the way back and begin a way forward, and the first page would get an arrow
      redirectTo: (route) => inject(AddonMessagesIndexGuard).canActivate(route),
    }),
  ];
}

@NgModule({
  imports: [CoreSharedModule, CoreMainMenuComponentsModule, CoreSearchComponentsModule, RouterModule],
  providers: [buildRoutes(getRoutes)],
  declarations: [
    AddonMessagesBubblesComponent,
    AddonMessagesRowComponent,
    AddonMessagesContactsPage,
    AddonMessagesContacts35Page,
    AddonMessagesDiscussionPage,
    AddonMessagesDiscussions35Page,
    AddonMessagesGroupConversationsPage,
    AddonMessagesSearchPage,
  ],
})
export class AddonMessagesLazyModule {}
