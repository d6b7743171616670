/** "1.2.11" is "v1.2.11". */
export const versionLabel = (version = '') => version && version.replace(/^v?/i, 'v')
