/*
 * Gives the shared list of feedback files its own selector; the behaviour is all inherited from
 * the base class.
 */
import { Component } from '@angular/core';
import { AddonModAssignFeedbackFilesComponent } from '../files-component';

@Component({ selector: 'addon-mod-assign-feedback-edit-pdf', templateUrl: '../files.html', standalone: false })
export class AddonModAssignFeedbackEditPdfComponent extends AddonModAssignFeedbackFilesComponent {}
