/** The buttons of a tab bar, for the templates of the components that derive from `CoreTabsBaseComponent`. */
export const TABS_BAR_TEMPLATE = `
  <div class="core-tabs-bar" slot="top" [hidden]="hideUntil && numTabsShown <= 1">
    @if (hideUntil) {
      <button type="button" class="arrow-button" [disabled]="!showPrevButton" (click)="slidePrev()" [attr.aria-label]="'core.previous' | translate">
        @if (showPrevButton) { <ion-icon name="fas-chevron-left" aria-hidden="true"></ion-icon> }
      </button>
      <div #strip class="core-tabs-strip" role="tablist" [attr.aria-label]="description || null" [dir]="direction">
        @for (tab of tabsInBar; track tab.id) {
          <div role="presentation" [id]="tab.id + '-tab'" class="core-tabs-slot {{ tab.class }}" [class.selected]="selected === tab.id">
            <button type="button" role="tab" class="core-tabs-button tab-layout-{{ layout }}" [disabled]="!tab.enabled"
              [tabIndex]="selected === tab.id ? 0 : -1" [attr.aria-controls]="tab.id" [attr.aria-selected]="selected === tab.id"
              (click)="selectTab(tab.id, $event)" (keydown)="tabAction.keyDown(tab.id, $event)" (keyup)="tabAction.keyUp(tab.id, $event)">
              @if (tab.icon) { <ion-icon [name]="tab.icon" aria-hidden="true"></ion-icon> }
              <h2>{{ tab.title | translate }}</h2>
              @if (tab.badge) {
                <ion-badge [attr.aria-hidden]="!!tab.badgeA11yText">{{ tab.badge }}</ion-badge>
                @if (tab.badgeA11yText) { <span class="sr-only">{{ tab.badgeA11yText | translate: { $a: tab.badge } }}</span> }
              }
            </button>
          </div>
        }
      </div>
      <button type="button" class="arrow-button" [disabled]="!showNextButton" (click)="slideNext()" [attr.aria-label]="'core.next' | translate">
        @if (showNextButton) { <ion-icon name="fas-chevron-right" aria-hidden="true"></ion-icon> }
      </button>
    } @else {
      <ion-spinner [attr.aria-label]="'core.loading' | translate"></ion-spinner>
    }
  </div>
`;
