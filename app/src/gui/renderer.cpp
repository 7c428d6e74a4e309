#include "gui/renderer.h"

#include "gui/inside.h"

#include <GLFW/glfw3.h>

#include <backends/imgui_impl_opengl3.h>
#include <cstring>
#include <span>

namespace tendora {

Renderer::Renderer(Context& context) : context_(context)
{
    ImGui::SetCurrentContext(context.inside().toolkit);
    ImGui_ImplOpenGL3_Init("#version 150");
    ImGui_ImplOpenGL3_NewFrame(); // uploads the letters
}

Renderer::~Renderer()
{
    ImGui::SetCurrentContext(context_.inside().toolkit);
    ImGui_ImplOpenGL3_Shutdown();
}

void Renderer::show(int width, int height)
{
    ImGui::SetCurrentContext(context_.inside().toolkit);
    const auto part = [](std::uint8_t value) { return static_cast<float>(value) / 255; };
    glViewport(0, 0, width, height);
    glClearColor(part(color::panel.r), part(color::panel.g), part(color::panel.b), 1);
    glClear(GL_COLOR_BUFFER_BIT);
    ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
}

std::uint64_t Renderer::fingerprint() const
{
    ImGui::SetCurrentContext(context_.inside().toolkit);
    const ImDrawData& data = *ImGui::GetDrawData();
    std::uint64_t sum = 14695981039346656037u;
    const auto add = [&](const auto& buffer) {
        const auto bytes = std::as_bytes(std::span(buffer.Data, static_cast<std::size_t>(buffer.Size)));
        std::uint64_t word = 0;
        for (std::size_t i = 0; i + sizeof word <= bytes.size(); i += sizeof word) {
            std::memcpy(&word, bytes.data() + i, sizeof word);
            sum = (sum ^ word) * 1099511628211u;
            sum ^= sum >> 29;
        }
    };
    for (int i = 0; i < data.CmdListsCount; ++i) {
        add(data.CmdLists[i]->VtxBuffer);
        add(data.CmdLists[i]->IdxBuffer);
        for (const ImDrawCmd& command : data.CmdLists[i]->CmdBuffer)
            sum =
                (sum ^ static_cast<std::uint64_t>(command.ClipRect.y * 4096 + command.ClipRect.w)) * 1099511628211u;
    }
    return sum;
}

void Renderer::set_fonts(Fonts& fonts)
{
    ImGui::SetCurrentContext(context_.inside().toolkit);
    ImGui_ImplOpenGL3_DestroyFontsTexture();
    context_.inside().fonts = &fonts;
    ImGui::GetIO().Fonts = &fonts.atlas();
    ImGui_ImplOpenGL3_CreateFontsTexture();
}

bool start_glfw(std::string& problem)
{
    static const bool started = glfwInit() == GLFW_TRUE;
    if (started)
        return true;
    const char* description = nullptr;
    glfwGetError(&description);
    problem = description ? description : "";
    return false;
}

void ask_for_opengl()
{
    glfwDefaultWindowHints();
    glfwWindowHint(GLFW_CONTEXT_VERSION_MAJOR, 3);
    glfwWindowHint(GLFW_CONTEXT_VERSION_MINOR, 2);
    glfwWindowHint(GLFW_OPENGL_PROFILE, GLFW_OPENGL_CORE_PROFILE);
}

} // namespace tendora
