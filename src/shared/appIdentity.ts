/** The app as the phone knows it. @public */
export const AppIdentity = {
  name: 'Velmora',
  displayName: 'Velmora',
  android: { package: 'app.velmora.wellness' },
} as const;
