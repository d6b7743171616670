/*
 * Reads the user's tasks, rewards, frames, invitation and ranking, and reports what was viewed.
 * The body for wearing a frame is written out directly, since `compactBody` would drop the null.
 */
import { client, type Id } from './client'

export const growthApi = {
  getEligibility: () => client.get('/api/v1/growth/eligibility', { auth: true }),
  getTasks: () => client.get('/api/v1/growth/tasks', { auth: true }),
  // The address alone names the event, so the body is empty.
  reportStrategyViewed: () => client.post('/api/v1/growth/events/strategy-viewed', {}, { auth: true }),
  reportAiAnalysisViewed: () => client.post('/api/v1/growth/events/ai-analysis-viewed', {}, { auth: true }),
  getRewards: () => client.get('/api/v1/growth/rewards', { auth: true }),
  getAvatarFrames: () => client.get('/api/v1/growth/avatar-frames', { auth: true }),
  /** Null takes off the current one. */
  wearAvatarFrame: (frame_id: Id | null) =>
    client.post('/api/v1/growth/avatar-frames/wear', { frame_id }, { auth: true, repeatable: true }),
  getInviteInfo: () => client.get('/api/v1/growth/invite', { auth: true }),
  getLeaderboard: (query?: { limit?: number }) =>
    client.get('/api/v1/growth/leaderboard', { auth: true, query }),
}
