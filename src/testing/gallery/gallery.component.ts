/*
 * Reads a page name from the URL hash, compiles each example of that page into a component of its
 * own and adds them in order below a row of buttons. A button changes the hash and loads the
 * document again, so one load shows one page.
 */
import { Component, inject, type OnInit, ViewChild, ViewContainerRef } from '@angular/core';
import { CoreCompile } from '@/core/features/compile/services/compile';
import { SPLASH_SCREEN } from '@/device';
import { GALLERY } from './examples';

/** Shows the examples of the page whose name is in the address. Each one is compiled from its text. */
@Component({
  selector: 'app-root',
  template: `
    <ion-app
      ><div class="ion-page">
        <ion-content class="ion-padding">
          <nav>
            @for (name of names; track name) {
              <ion-button fill="clear" size="small" (click)="open(name)">{{ name }}</ion-button>
            }
          </nav>
          <ng-container #place></ng-container>
        </ion-content></div
    ></ion-app>
  `,
  styles: 'nav { overflow-x: auto; white-space: nowrap; }',
  standalone: false,
})
export class GalleryComponent implements OnInit {
  /**
   * Static, so that it is already set in ngOnInit, which runs before other view queries are
   * filled.
   */
  @ViewChild('place', { read: ViewContainerRef, static: true }) place!: ViewContainerRef;

  readonly names = Object.keys(GALLERY);
  private readonly splashScreen = inject(SPLASH_SCREEN);

  async ngOnInit(): Promise<void> {
    // Takes the first run of word characters, so that "#/pages/list" still selects "pages" and an
    // empty hash selects "basics".
    for (const { title, template, context } of GALLERY[/\w+/.exec(location.hash)?.[0] ?? 'basics']) {
      // Awaited one by one, which keeps the examples in the order of the list. The compiler gets a
      // fresh class each time: an empty one, or a subclass of the context.
      const factory = await CoreCompile.createAndCompileComponent(
        `<section><h2>${title}</h2>${template}</section>`,
        context ? class extends (context as new () => object) {} : class {},
      );
      this.place.createComponent(factory.componentType);
    }
    this.splashScreen.hide();
    // Set last, so the mark appears only once every example has been created.
    document.body.dataset['ready'] = 'true';
  }

  open(name: string): void {
    location.hash = name;
    // the examples of a page are only compiled when it is loaded
    location.reload();
  }
}
