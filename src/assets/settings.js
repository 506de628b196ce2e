// What your school sets in the app: docs/deploy.md lists it. Keep this file when you copy a new version.
Object.assign(KESTRO_ENVIRONMENT.config, {
  // appname: 'Our school',
  // sites: [{ url: 'https://school.example', name: 'Our school' }],
  // demo_sites: {},
  // privacypolicy: 'https://school.example/privacy',
  // a11yStatement: 'https://school.example/accessibility',
});
