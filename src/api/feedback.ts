/*
 * Sends feedback and lists the user's own. A blank text is left out of the body.
 */
import { client, type Paging } from './client'
import { compactBody } from './reply'

export const feedbackApi = {
  create: ({ content }: { content: string }) =>
    client.post('/api/v1/feedbacks/', compactBody({ content }), { auth: true }),
  getMine: (query?: Paging) => client.get('/api/v1/feedbacks/', { auth: true, query }),
}
