import { Component, type OnInit, ViewChild, ViewContainerRef } from '@angular/core';
import { CoreCompile } from '@/core/features/compile/services/compile';
import { GALLERY } from './examples';

/** Shows the examples of the page that the address names, each compiled from its text. */
@Component({
  selector: 'app-root',
  template: '<ion-app><div class="ion-page"><ion-content class="ion-padding"><ng-container #place></ng-container></ion-content></div></ion-app>',
  standalone: false,
})
export class GalleryComponent implements OnInit {
  @ViewChild('place', { read: ViewContainerRef, static: true }) place!: ViewContainerRef;

  async ngOnInit(): Promise<void> {
    for (const { title, template, context } of GALLERY[location.hash.slice(1) || 'basics']) {
      const factory = await CoreCompile.createAndCompileComponent(
        `<section><h2>${title}</h2>${template}</section>`,
        context ? class extends (context as new () => object) {} : class {},
      );
      this.place.createComponent(factory.componentType);
    }
    document.body.dataset['ready'] = 'true';
  }
}
