import { Component } from '@angular/core';

/** For users whose site wants a new password before it lets them go on. Works on the current site. */
@Component({ selector: 'page-core-login-change-password', templateUrl: 'change-password.html', standalone: false })
export class CoreLoginChangePasswordPage {
  changingPassword = false;
}
