import { $tr } from '@/locale'

/** The carrier's page in its own words and colours. Users must tick the box for its terms themselves. */
export const carrierLook = () => ({
  setStatusBarStyle: '1',
  setNavHidden: 'false',
  setNavUi: { text: $tr('login_index_pages_text33'), textColor: '#ffffff', bgColor: '#0f1115' },
  setBackgroundUi: { backgroundColor: '#0f1115' },
  setLogoHidden: 'true',
  setNumberUi: { textColor: '#ffffff', textSize: '22' },
  setSloganUi: { textColor: '#8b8b8e', textSize: '12' },
  setLoginBtnUi: { text: $tr('login_index_pages_text21'), textColor: '#000000', color: '#e1ad47' },
  setSwitchHidden: 'true',
  setCheckBoxUi: { defaultChecked: 'false' },
  setPrivacyUi: { baseColor: '#8b8b8e', protocolColor: '#f5d176', operatorColor: '#f5d176' },
})
