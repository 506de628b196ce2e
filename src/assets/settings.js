// What your school sets in the app, as docs/deploy.md tells. Keep this file when you copy a new version.
Object.assign(KESTRO_ENVIRONMENT.config, {
  // sites: [{ url: 'https://school.example', name: 'Our school' }],
});
