/*
 * Holds the app's theme, accent and venue as state shared by all callers, and writes them to the
 * document's root for the styles to use. Theme and accent are read from storage once, on loading,
 * and applied at once; a later change updates the state, then the page, then storage. The venue
 * takes a path of its own and is not stored.
 */
import { readonly, ref } from 'vue'
import { getShell } from './shell'
import { storage } from './storage'

export type Theme = 'light' | 'dark'

/** The accents that a user can choose from. */
export const ACCENT_PALETTE: Record<string, { color: string; name: string }> = {
  primary: { color: '#e4b24d', name: '主色' },
  deepViolet: { color: '#DA70D6', name: '深紫罗兰色' },
  deepPink: { color: '#eb2f96', name: '深粉色' },
  scarlet: { color: '#f5222d', name: '猩红色' },
  orangeRed: { color: '#fa541c', name: '橙红色' },
  emerald: { color: '#13c2c2', name: '绿宝石' },
  limeGreen: { color: '#52c41a', name: '酸橙绿' },
}

const theme = ref<Theme>(storage.get('theme') === 'light' ? 'light' : 'dark')
const accent = ref(storage.text('Theme_Style') || 'primary')
const venue = ref<'weex' | 'bitget'>('weex')

/** The look cascades from the document's root, so every page and popup inherits it. */
function apply(): void {
  const root = document.documentElement
  root.dataset.theme = theme.value
  // With "primary" or an unknown key the property is removed, so an earlier accent can't linger.
  const chosen = accent.value === 'primary' ? undefined : ACCENT_PALETTE[accent.value]
  if (chosen) root.style.setProperty('--user-accent', chosen.color)
  else root.style.removeProperty('--user-accent')
  const background = theme.value === 'dark' ? '#0f1115' : '#f7f7f7'
  document.querySelector('meta[name=theme-color]')?.setAttribute('content', background)
  // The text takes the opposite shade of the theme, to stand out from the background. A browser
  // has no shell and skips this.
  getShell()?.setStatusBar?.({ text: theme.value === 'dark' ? 'light' : 'dark', background })
}

apply()

function toggleTheme(next: Theme): void {
  theme.value = next
  apply()
  storage.set('theme', next)
}

function setThemeVars(accentKey: string): void {
  accent.value = accentKey
  apply()
  storage.set('Theme_Style', accentKey)
}

/** Each venue has its own accent, so that users see which account they trade on. */
export function showVenueLook(next: 'weex' | 'bitget'): void {
  // Until the first call the root has no venue attribute, though the state already says "weex".
  venue.value = next
  document.documentElement.dataset.venue = next
}

export function useTheme() {
  return {
    theme: readonly(theme),
    accent: readonly(accent),
    venue: readonly(venue),
    toggleTheme,
    setThemeVars,
  }
}
