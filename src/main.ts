import './app/tokens.css'
import './app/base.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './app/App.vue'
import { routes, TAB_PATHS } from './app/routes'
import { startPages } from './platform/pages'

createApp(App).use(createPinia()).use(startPages(routes, TAB_PATHS)).mount('#app')
