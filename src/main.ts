import './app/tokens.css'
import './app/base.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './app/App.vue'
import { routes, TAB_PATHS } from './app/routes'
import { $tr, startLocale } from './locale'
import { startPages } from './platform/pages'

await startLocale()

const app = createApp(App).use(createPinia()).use(startPages(routes, TAB_PATHS))
app.config.globalProperties.$tr = $tr
app.mount('#app')
