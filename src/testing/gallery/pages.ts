/*
 * Lays a router outlet over the whole gallery and gives the router a small set of routes: an
 * index, scrolling pages, tabs, and a list with a page for each person. The example's constructor
 * swaps the routes and then goes to the address that is already in the hash, so a reload stays on
 * the same page. The list and the person page both get their source of people through getPeople,
 * and each puts its own manager on top. Those managers are started after loading and destroyed
 * with their page.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { Router, type Routes } from '@angular/router';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSource } from '@/core/classes/items-management/routed-items-manager-source';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import type { GalleryExample } from './example';

/**
 * Shown for the wildcard route, so "#pages" ends here, as does any path that no other route takes.
 */
@Component({
  template: ` <ion-header
      ><ion-toolbar
        ><ion-title><h1>Pages</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-content
      ><ion-list>
        @for (path of paths; track path) {
          <ion-item button detail (click)="open(path)"
            ><ion-label>{{ path }}</ion-label></ion-item
          >
        }
      </ion-list></ion-content
    >`,
  imports: [CoreSharedModule],
})
class IndexPage {
  /**
   * Each name is the last part of a path in PAGES. One without a route there would only lead back
   * to this index.
   */
  paths = ['long', 'short', 'outside', 'tabs', 'list'];
  open(path: string): void {
    void CoreNavigator.navigate(`/pages/${path}`);
  }
}

/** A long page with all the elements that move while the user scrolls. */
@Component({
  template: ` <ion-header collapsible
      ><ion-toolbar
        ><ion-buttons slot="start"><ion-back-button></ion-back-button></ion-buttons
        ><ion-title><h1>The life of a pond in spring</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-content
      ><core-loading [hideUntil]="true">
        <ion-item collapsible lines="none" class="ion-text-wrap"
          ><ion-label
            ><p>Biology</p>
            <h1>The life of a pond in spring</h1></ion-label
          ></ion-item
        >
        <ion-list>
          @for (row of rows; track row) {
            <ion-item
              ><ion-icon name="fas-book" slot="start"></ion-icon
              ><ion-label
                ><h3>Row {{ row }}</h3>
                <p>With a second line</p></ion-label
              ></ion-item
            >
          }
        </ion-list>
        <div collapsible-footer appearOnBottom>
          <core-navigation-bar [items]="steps"></core-navigation-bar>
        </div> </core-loading
    ></ion-content>`,
  imports: [CoreSharedModule],
})
class LongPage {
  /**
   * One class serves two routes and tells them apart by the address: "#/pages/short" gives 3 rows,
   * otherwise there are 1000, numbered from 1.
   */
  rows = Array.from({ length: location.hash.includes('short') ? 3 : 1000 }, (_, index) => index + 1);
  /**
   * The middle one of three steps is current, so the bar has a step on either side.
   */
  steps = [1, 2, 3].map((item) => ({ item, current: item === 2, enabled: true }));
}

/** A page whose large title doesn't scroll with the content. */
@Component({
  template: ` <ion-header collapsible
      ><ion-toolbar
        ><ion-buttons slot="start"><ion-back-button></ion-back-button></ion-buttons
        ><ion-title><h1>The life of a pond in spring</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-item collapsible lines="none" class="ion-text-wrap"
      ><ion-label
        ><p>Biology</p>
        <h1>The life of a pond in spring</h1></ion-label
      ></ion-item
    >
    <ion-content
      ><ion-list>
        @for (row of rows; track row) {
          <ion-item
            ><ion-label>Row {{ row }}</ion-label></ion-item
          >
        }
      </ion-list></ion-content
    >`,
  imports: [CoreSharedModule],
})
class OutsidePage {
  rows = Array.from({ length: 60 }, (_, index) => index + 1);
}

/**
 * The title stands outside the tabs, and the content that scrolls belongs to the page inside each
 * tab. The child route ":name" fills the outlet.
 */
@Component({
  template: ` <ion-header collapsible
      ><ion-toolbar
        ><ion-buttons slot="start"><ion-back-button></ion-back-button></ion-buttons
        ><ion-title><h1>The life of a pond in spring</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-item collapsible lines="none" class="ion-text-wrap"
      ><ion-label
        ><p>Biology</p>
        <h1>The life of a pond in spring</h1></ion-label
      ></ion-item
    >
    <core-tabs-outlet [tabs]="tabs" [hideUntil]="true"></core-tabs-outlet>`,
  imports: [CoreSharedModule],
})
class TabsPage {
  /**
   * The path is made from the title: "Grades" leads to /pages/tabs/grades, and the child route
   * takes "grades" as its name.
   */
  tabs = ['Course', 'Participants', 'Grades', 'Competencies', 'Notes'].map((title) => ({
    title,
    page: `/pages/tabs/${title.toLowerCase()}`,
  }));
}

/**
 * One class for all five tabs. Only the name from the route makes them differ.
 */
@Component({
  template: ` <ion-header
      ><ion-toolbar
        ><ion-title><h1>Not seen in a tab</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-content
      ><ion-list>
        @for (row of rows; track row) {
          <ion-item
            ><ion-label>{{ name }} {{ row }}</ion-label></ion-item
          >
        }
      </ion-list></ion-content
    >`,
  imports: [CoreSharedModule],
})
class TabPage {
  /**
   * Read once, when the page is created. It is the lower-case part of the path, so the rows of the
   * Grades tab begin with "grades 1".
   */
  name = CoreNavigator.getRouteParam('name');
  rows = Array.from({ length: 60 }, (_, index) => index + 1);
}

interface Person {
  id: number;
  name: string;
}

/**
 * Supplies the people and the path of each one. Both the list and the swiping between persons
 * build on it.
 */
class People extends CoreRoutedItemsManagerSource<Person> {
  /**
   * Has to fit the ":id" of the PERSON route, relative to the list. Bruno has id 2, which makes
   * the address pages/list/2.
   */
  override getItemPath({ id }: Person): string {
    return String(id);
  }
  protected override async loadPageItems(): Promise<{ items: Person[] }> {
    // Ids start at 1 and follow the order of the names, from Ada with 1 to Emil with 5. They all
    // come in a single page.
    return { items: ['Ada', 'Bruno', 'Carla', 'Deniz', 'Emil'].map((name, index) => ({ id: index + 1, name })) };
  }
}

/**
 * A function and not a constant, so the tracker is asked only when a page is created. Both pages
 * have to pass the same class and the same empty arguments to mean the same source.
 */
const getPeople = (): People => CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(People, []);

/**
 * The list sits inside a split view. A click hands the person to the manager, and aria-current
 * marks the row that the manager holds as selected.
 */
@Component({
  template: ` <ion-header
      ><ion-toolbar
        ><ion-buttons slot="start"><ion-back-button></ion-back-button></ion-buttons
        ><ion-title><h1>People</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-content
      ><core-split-view>
        <ion-list>
          @for (person of people.items; track person.id) {
            <ion-item
              button
              detail
              (click)="people.select(person)"
              [attr.aria-current]="people.getItemAriaCurrent(person)"
              ><ion-label>{{ person.name }}</ion-label></ion-item
            >
          }
        </ion-list>
      </core-split-view></ion-content
    >`,
  imports: [CoreSharedModule],
})
class ListPage implements AfterViewInit, OnDestroy {
  /**
   * Not static, so it is filled only shortly before ngAfterViewInit and must not be used earlier.
   */
  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;
  /**
   * The class can name itself here because the field is set when an instance is made, after the
   * class has been defined.
   */
  people = new CoreListItemsManager<Person>(getPeople(), ListPage);

  /**
   * Loads first and starts second, so the manager already has its items when it gets the split
   * view.
   */
  async ngAfterViewInit(): Promise<void> {
    await this.people.load();
    await this.people.start(this.splitView);
  }

  ngOnDestroy(): void {
    this.people.destroy();
  }
}

@Component({
  template: ` <ion-header
      ><ion-toolbar
        ><ion-buttons slot="start"><ion-back-button></ion-back-button></ion-buttons
        ><ion-title><h1>Person</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-content [core-swipe-navigation]="swipes"
      ><div class="ion-padding">
        <h2>{{ swipes.getSelectedItem()?.name }}</h2>
        <p>Swipe to the next one.</p>
        <div style="overflow-x: auto">
          <div style="width: 1000px">
            A wide table that scrolls by itself, to which a swipe on it belongs. And it goes on and on.
          </div>
        </div>
      </div></ion-content
    >`,
  imports: [CoreSharedModule],
})
class PersonPage implements OnDestroy {
  /**
   * The person on show is the selected item of this manager. Until there is one, the heading stays
   * empty, which is why the template reads the name with "?.".
   */
  swipes = new CoreSwipeNavigationItemsManager<Person>(getPeople());

  constructor() {
    // The page loads the source itself, because an address such as pages/list/3 can open it
    // without the list having been there. Swiping starts only after that, when the neighbours are
    // known. A constructor cannot wait, so the steps are chained.
    void this.swipes
      .getSource()
      .load()
      .then(() => this.swipes.start());
  }
  ngOnDestroy(): void {
    this.swipes.destroy();
  }
}

/**
 * Used by both list routes, as children inside the split view and as siblings of the list.
 */
const PERSON: Routes = [{ path: ':id', component: PersonPage }];
/**
 * The first route that matches wins, so the order counts. On a tablet, pages/list/2 shows the list
 * with the person inside it. Otherwise canMatch refuses that route and the next one applies, where
 * the person page takes the place of the list. The wildcard has to stay last, or it would swallow
 * the routes below it.
 */
const PAGES: Routes = [
  { path: 'pages/long', component: LongPage },
  { path: 'pages/short', component: LongPage },
  { path: 'pages/outside', component: OutsidePage },
  { path: 'pages/tabs', component: TabsPage, children: [{ path: ':name', component: TabPage }] },
  { path: 'pages/list', component: ListPage, children: PERSON, canMatch: [() => CoreScreen.isTablet] },
  { path: 'pages/list', children: [{ path: '', pathMatch: 'full', component: ListPage }, ...PERSON] },
  { path: '**', component: IndexPage },
];

/** Whole pages that lead to each other. */
export const pagesExamples: GalleryExample[] = [
  {
    title: 'Pages',
    template: '<div style="position: fixed; z-index: 100; inset: 0"><ion-router-outlet></ion-router-outlet></div>',
    context: class {
      /**
       * The router is injected here because a constructor still runs in an injection context.
       */
      constructor() {
        const router = inject(Router);
        // Has to come before the navigation, which would otherwise be matched against the
        // catch-all route of the module, and that shows nothing.
        router.resetConfig(PAGES);
        // Without the "#", "#/pages/tabs/notes" becomes "/pages/tabs/notes". The router may
        // already be at this address from its start, and would ignore a second navigation to it
        // without "reload".
        void router.navigateByUrl(location.hash.slice(1), { onSameUrlNavigation: 'reload' });
      }
    },
  },
];
