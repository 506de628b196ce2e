import { Component, EventEmitter, Output } from '@angular/core';

/** Stands in a block that has nothing to show because loading failed. An empty block would say that there is nothing. */
@Component({
  selector: 'core-block-load-error',
  template: `
    <core-empty-box icon="fas-triangle-exclamation" dimmed="true" [message]="'core.block.loaderror' | translate">
      <ion-button fill="outline" (click)="retry.emit()">{{ 'core.tryagain' | translate }}</ion-button>
    </core-empty-box>
  `,
  standalone: false,
})
export class CoreBlockLoadErrorComponent {
  @Output() readonly retry = new EventEmitter<void>();
}
