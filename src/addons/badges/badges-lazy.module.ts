/*
 * Routes of the badge pages, loaded when somebody first opens them. The same two pages are
 * arranged twice, and the screen decides which arrangement applies.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBadgesIssuedBadgePage } from './pages/issued-badge/issued-badge';
import { AddonBadgesUserBadgesPage } from './pages/user-badges/user-badges';

/**
 * On mobile this stands next to the list and takes its place; on tablets it is a child, so the
 * list page stays and holds the badge.
 */
const badge: Routes = [{ path: ':badgeHash', component: AddonBadgesIssuedBadgePage }];
const routes: Routes = [
  ...conditionalRoutes(
    [{ path: '', pathMatch: 'full', component: AddonBadgesUserBadgesPage }, ...badge],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [{ path: '', component: AddonBadgesUserBadgesPage, children: badge }],
    () => CoreScreen.isTablet,
  ),
];

/** The badges of a user. Tablets show one of them beside the list. */
@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild(routes)],
  declarations: [AddonBadgesIssuedBadgePage, AddonBadgesUserBadgesPage],
})
export class AddonBadgesLazyModule {}
