import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

const steps: (() => void | Promise<void>)[] = [];

/** The core's own start-up steps. They start in this order and run side by side. */
export const START_UP_STEPS: EnvironmentProviders[] = steps.map((step) => provideAppInitializer(step));
