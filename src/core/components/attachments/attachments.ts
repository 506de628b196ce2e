import { Component } from '@angular/core';

@Component({ selector: 'core-attachments', template: '<ng-content></ng-content>', standalone: false })
export class CoreAttachmentsComponent {}
