import { Component } from '@angular/core';

@Component({ selector: 'core-send-message-form', template: '<ng-content></ng-content>', standalone: false })
export class CoreSendMessageFormComponent {}
